#pragma once

#include "minigames/kinds/choice/MultipleChoiceMinigameElementControl.h"

namespace merivo::portrait {

class MediaPanel;
class MultipleChoiceMultipleTextAnswersButton;
class MultipleChoiceOneTextAnswerButton;

/// Up to four texts, of which one or two are to be picked.
class MultipleChoiceTextMinigameElementControl final : public MultipleChoiceMinigameElementControl {
    TYPE(MultipleChoiceTextMinigameElementControl, MultipleChoiceMinigameElementControl)
    static void Describe(TypeBuilder<MultipleChoiceTextMinigameElementControl>& type);

public:
    /// Also of the answers that aren't shown.
    std::string GetWikiWords() const override;
    const Ref<MultipleChoiceTextMinigameElement>& Element() const { return element; }
    void OnAnswerSelected(const Ref<QuizButton>& button) override;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;

private:
    Ref<MultipleChoiceOneTextAnswerButton> oneAnswerButtonTemplate;
    Ref<MultipleChoiceMultipleTextAnswersButton> multipleAnswersButtonTemplate;
    Ref<UiRect> buttonsContainer;
    Ref<MediaPanel> mediaPanel;
    int numCorrect = 1; ///< so many are to be picked
    Ref<MultipleChoiceTextMinigameElement> element;
};

}
