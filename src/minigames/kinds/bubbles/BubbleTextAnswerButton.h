#pragma once

#include "minigames/kinds/bubbles/BubblesDynamicTextController.h"
#include "minigames/kinds/bubbles/QuizBubblesButton.h"

namespace merivo::portrait {

class BubblesTextMinigameElementControl;

/// A bubble around a text. A wrong one falls to pieces, letter by letter.
class BubbleTextAnswerButton final : public QuizBubblesButton {
    TYPE(BubbleTextAnswerButton, QuizBubblesButton)
    static void Describe(TypeBuilder<BubbleTextAnswerButton>& type);

public:
    std::string ToText() const override { return textController ? textController->ContentString() : "null"; }
    void LayOutText(const Action<>& onComplete);
    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;

protected:
    void ShowBurst() override;

private:
    Ref<BubblesTextMinigameElementControl> Control() const;
    std::string Text() const;
    void SpawnLetters();
    void SpawnPositiveText();

    float letterVelocity = 10;
    Ref<RichTextUi> letterTemplate;
    Ref<BubblesDynamicTextController> textController;
};

}
