#pragma once

#include "binding/Observable.h"
#include "minigames/kinds/survey/SurveyEvents.h"
#include "minigames/kinds/survey/SurveyMinigamePanel.h"
#include "minigames/portrait/host/OverlayPanel.h"

namespace merivo::portrait {

/// Asks what the survey pages want to know, over whatever is on the screen.
class SurveyMinigameOverlay final : public OverlayPanel {
    TYPE(SurveyMinigameOverlay, OverlayPanel)
    static void Describe(TypeBuilder<SurveyMinigameOverlay>& type);

public:
    /// The button that goes on: it sends the answer.
    void ProgressSurvey();
    /// The button that skips the rest of the group.
    void CancelSurveyAndCloseOverlay();
    /// The present answer isn't sent.
    void SuppressReporting() { reportingSuppressed = true; }

protected:
    void OnInitialize() override;
    /// A tap beside a survey is none of the answers.
    void OnClickBackgroundImpl() override {}

private:
    /// What to show next.
    struct SurveyMinigamePackage {
        static void Describe(TypeBuilder<SurveyMinigamePackage>& type);
        Ref<SurveyMinigamePanel> panelTemplate;
        Ref<SurveyMinigameBase> minigame, surveyGroupLeader;
    };
    using ButtonState = SurveyMinigamePanel::ButtonState;

    void ShowSurveyMinigameHandler(ShowSurveyMinigame& message);
    void SurveyMinigameOutroStartHandler(SurveyMinigameOutro& message);
    void OnQuit();
    SurveyMinigamePackage GetSurveyMinigamePackage(const ShowSurveyMinigame& message) const;
    void DisplayPanelContent(const SurveyMinigamePackage& package);
    void ContinueButtonVisibleHandler(ButtonState state);
    void ClearStatus();

    Ref<SceneObject> contentParent;
    Ref<SceneObject> buttonsParent; ///< where they stand; with each question they move
    Ref<SurveyMinigamePanel> sliderPanelTemplate, multipleChoicePanelTemplate, rankingPanelTemplate,
        freeTextPanelTemplate, introPanelTemplate, outroPanelTemplate;
    BoolObservable continueButtonVisible, canSkip;

    Ref<ShowSurveyMinigame> currentShowEvent;
    Ref<SurveyMinigameOutro> currentOutroEvent;
    Ref<SurveyMinigamePanel> currentPanel;
    std::optional<SurveyMinigamePackage> queuedContent; ///< waits behind an intro
    bool reportingSuppressed = false;
};

}
