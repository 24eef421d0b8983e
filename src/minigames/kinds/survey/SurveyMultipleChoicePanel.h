#pragma once

#include "engine/ui/Image.h"
#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/AnswerList.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/survey/SurveyMinigames.h"

namespace merivo {

/// One answer. None is right or wrong: each takes the colour of right ones when it is picked.
class SurveySelectableMultipleChoiceAnswer : public MediaAlternative<Ref<CompetenceAnswer>> {
    TYPE(SurveySelectableMultipleChoiceAnswer, MediaAlternative<Ref<CompetenceAnswer>>)
    static void Describe(TypeBuilder<SurveySelectableMultipleChoiceAnswer>& type);

public:
    virtual void Reveal();
    void HideSignal();

    Ref<Image> backgroundSignalImage;
};

/// All of them at once.
class SurveyMultipleChoiceSelectionView
    : public AnswerList<Ref<CompetenceAnswer>, SurveySelectableMultipleChoiceAnswer> {
    using Base = AnswerList<Ref<CompetenceAnswer>, SurveySelectableMultipleChoiceAnswer>;
    TYPE(SurveyMultipleChoiceSelectionView, Base)
};

/// The same with answers that appear one after the other.
class SurveyPoppingMultipleChoiceSelectionView final : public SurveyMultipleChoiceSelectionView {
    TYPE(SurveyPoppingMultipleChoiceSelectionView, SurveyMultipleChoiceSelectionView)
protected:
    void HandleOnItemSelected(const Item& alternative) override;
    void OnAfterPopulate() override;
};

/// Asks for an opinion. It ends with the first answer, which is reported if answers are tracked.
class SurveyMultipleChoicePanel final : public MinigameHandlerPanel<SurveyMultipleChoiceMinigame> {
    TYPE(SurveyMultipleChoicePanel, MinigameHandlerPanel<SurveyMultipleChoiceMinigame>)
    static void Describe(TypeBuilder<SurveyMultipleChoicePanel>& type);

public:
    using Answer = Ref<SurveySelectableMultipleChoiceAnswer>;

    bool ValidateElement(const Ref<SurveyMultipleChoiceMinigame>& element, std::string& error) override;
    void OnPopulate(const Ref<SurveyMultipleChoiceMinigame>& element) override;
    void OnAlternativeSelected(const Answer& answer);
    void OnDeselected(const Answer& answer);
    /// If answers are tracked.
    void SendToAnalytics(const Answer& answer) const;

protected:
    void OnAwake() override;

private:
    Ref<MediaElementView> mediaElementView;
    Ref<SurveyMultipleChoiceSelectionView> multipleChoiceSelectionView;
};

}
