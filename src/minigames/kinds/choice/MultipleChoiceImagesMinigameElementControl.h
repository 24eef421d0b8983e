/*
 * Declares the page that shows pictures as answers. It adds the grid, the button template and the
 * element to its base, which holds the buttons and works out the result.
 */
#pragma once

#include "minigames/kinds/choice/MultipleChoiceMinigameElementControl.h"

namespace merivo {

class GridLayout;

namespace portrait {

class MultipleChoiceImageAnswerButton;

/// A few pictures, of which one is right.
class MultipleChoiceImagesMinigameElementControl final : public MultipleChoiceMinigameElementControl {
    TYPE(MultipleChoiceImagesMinigameElementControl, MultipleChoiceMinigameElementControl)
    static void Describe(TypeBuilder<MultipleChoiceImagesMinigameElementControl>& type);

public:
    // Empty until the page begins to show, as the question is set only then.
    std::string GetWikiWords() const override { return QuestionText(); }
    // Null before the minigame is set, and also if that is of another kind.
    const Ref<MultipleChoiceImagesMinigameElement>& Element() const { return element; }
    void OnAnswerSelected(const Ref<QuizButton>& button) override;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;

private:
    // Copied into the grid once for each drawn answer.
    Ref<MultipleChoiceImageAnswerButton> buttonTemplate;
    Ref<GridLayout> gridLayoutGroup;
    Ref<MultipleChoiceImagesMinigameElement> element;
};

}

}
