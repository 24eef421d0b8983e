#pragma once

#include "minigames/framework/MinigameTester.h"

namespace merivo {

/// Plays the quizzes of the demo product, each element from a list of all. An address chooses a quiz or an element to
/// play again and again, and `stage=pages` has it played in pages on wide screens too; `stage=panels` has no pages:
/// `merivo --scene Quizzes "acme-demo://open?quiz=mc-queue-two&stage=pages"`
class QuizPage final : public Component {
    TYPE(QuizPage, Component)
    static void Describe(TypeBuilder<QuizPage>& type);

public:
    /// To the list, and from there to the gallery.
    void Back();

protected:
    void Started() override;

private:
    using Elements = std::vector<Ref<MinigameElementBase>>;
    void Open();
    void Fill();
    Promise<> Play(const Elements& elements);
    void PlayAgainAndAgain(const Elements& elements);

    Ref<MinigameTester> tester;
    Ref<SceneObject> panels, pages, list, row;
    Ref<SceneObject> freeTexts; ///< their panel refuses them all, so it is there only without pages
};

}
