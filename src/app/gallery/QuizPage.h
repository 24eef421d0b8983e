#pragma once

#include "minigames/framework/MinigameTester.h"

namespace merivo {

/// Plays the quizzes of the demo product, one after the other. An address chooses one of them, or one of their
/// elements, to play again and again: `merivo --scene Quizzes "merivo-demo://open?quiz=mc-queue-two"`
class QuizPage final : public Component {
    TYPE(QuizPage, Component)
    static void Describe(TypeBuilder<QuizPage>& type) { type.Field("tester", &QuizPage::tester); }

protected:
    void Started() override;

private:
    void Play();

    Ref<MinigameTester> tester;
};

}
