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
    /// Its page, if that is one for texts.
    Ref<BubblesTextMinigameElementControl> Control() const;
    void LayOutText(const Action<>& onComplete);
    void PointerUp() override;
    void PointerDown() override;
    void SpawnPositiveText();
    void SpawnLetters();

protected:
    void UpdateInteraction() override;

private:
    float letterVelocity = 10; ///< the force of the throw
    Ref<RichTextUi> letterTemplate;
    Ref<BubblesDynamicTextController> textController;
};

}
