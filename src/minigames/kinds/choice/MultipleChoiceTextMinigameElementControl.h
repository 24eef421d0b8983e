#pragma once

#include "minigames/kinds/choice/MultipleChoiceMinigameElementControl.h"

namespace merivo::portrait {

class MediaPanel;
class MultipleChoiceTextAnswerButton;

/// Up to four texts, of which one or two are to be picked.
class MultipleChoiceTextMinigameElementControl final : public MultipleChoiceMinigameElementControl {
    TYPE(MultipleChoiceTextMinigameElementControl, MultipleChoiceMinigameElementControl)
    static void Describe(TypeBuilder<MultipleChoiceTextMinigameElementControl>& type);

public:
    /// Also of the answers that aren't shown.
    std::string GetWikiWords() const override;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override { Begin(RemainingAnswersIndicator::HideRule::OneAnswerTotal); }

private:
    Ref<MultipleChoiceTextAnswerButton> oneAnswerButtonTemplate, multipleAnswersButtonTemplate;
    Ref<UiRect> buttonsContainer;
    Ref<MediaPanel> mediaPanel;
    Ref<MultipleChoiceTextMinigameElement> element;
};

}
