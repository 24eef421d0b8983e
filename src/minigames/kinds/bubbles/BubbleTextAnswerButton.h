#pragma once

#include "minigames/kinds/bubbles/BubblesDynamicTextController.h"
#include "minigames/kinds/bubbles/QuizBubblesButton.h"

namespace merivo::portrait {

/// A bubble around a text. A wrong one falls to pieces, letter by letter.
class BubbleTextAnswerButton final : public QuizBubblesButton {
    TYPE(BubbleTextAnswerButton, QuizBubblesButton)
    static void Describe(TypeBuilder<BubbleTextAnswerButton>& type);

public:
    void LayOutText();

protected:
    void ShowBurst() override;

private:
    std::string Text() const;
    void SpawnLetters();
    void SpawnPositiveText();

    float letterVelocity = 10;
    Ref<RichTextUi> letterTemplate, positiveTextTemplate;
    Ref<BubblesDynamicTextController> textController;
};

}
