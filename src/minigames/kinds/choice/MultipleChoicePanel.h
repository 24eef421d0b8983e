#pragma once

#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"
#include "minigames/kinds/choice/MultipleChoiceSelectionView.h"

namespace merivo {

/// Asks for one answer or several. Each is scored when it is picked, and none can be taken back.
template <class T>
class MultipleChoicePanel : public MinigameHandlerPanel<T> {
    using Base = MinigameHandlerPanel<T>;
    TYPE(MultipleChoicePanel, Base)
    static void Describe(TypeBuilder<MultipleChoicePanel>& type) {
        type.Field("mediaElementView", &MultipleChoicePanel::mediaElementView)
            .Field("multipleChoiceSelectionView", &MultipleChoicePanel::multipleChoiceSelectionView)
            .Field("continueButton", &MultipleChoicePanel::continueButton)
            .Field("numberOfAnswersText", &MultipleChoicePanel::numberOfAnswersText)
            .Refers(&MultipleChoicePanel::selectedAnswers);
    }

public:
    using Answer = Ref<SelectableMultipleChoiceAnswer>;

    bool ValidateElement(const Ref<T>& element, std::string& error) override;
    void OnPopulate(const Ref<T>& element) override;
    /// One was picked.
    void OnAlternativeSelected(const Answer& answer);
    void OnDeselected(const Answer& answer);
    /// How many answers the learner picks.
    int Attempts() const;
    bool Finished() const { return static_cast<int>(selectedAnswers.size()) == Attempts(); }
    void SetNumberOfSelectedString();
    /// Ends the element.
    void Progress();

protected:
    void OnAwake() override;

private:
    Ref<MediaElementView> mediaElementView;
    Ref<MultipleChoiceSelectionView> multipleChoiceSelectionView;
    Ref<Button> continueButton;
    Ref<RichTextUi> numberOfAnswersText;
    std::vector<Answer> selectedAnswers;
};

class MultipleChoicePanelText final : public MultipleChoicePanel<MultipleChoiceTextMinigameElement> {
    TYPE(MultipleChoicePanelText, MultipleChoicePanel<MultipleChoiceTextMinigameElement>)
};

/// Two pictures lie one below the other, twice as wide as more of them.
class MultipleChoicePanelImages final : public MultipleChoicePanel<MultipleChoiceImagesMinigameElement> {
    TYPE(MultipleChoicePanelImages, MultipleChoicePanel<MultipleChoiceImagesMinigameElement>)
public:
    void OnPopulate(const Ref<MultipleChoiceImagesMinigameElement>& element) override;
};

}
