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
    // The two buttons.
    bool ContinueButtonVisible() const { return continueButtonVisible; }
    bool CanSkip() const { return canSkip; }
    /// Not once the last one was answered.
    bool HasQuestions() const { return hasQuestions; }

    /// What to show next. Intros and outros have no survey.
    class SurveyMinigamePackage final : public Shared {
        TYPE(SurveyMinigamePackage, Shared)
    public:
        SurveyMinigamePackage(Ref<SurveyMinigamePanel> panelTemplate, Ref<SurveyMinigameBase> minigame,
                              Ref<SurveyMinigameBase> surveyGroupLeader);
        const Ref<SurveyMinigamePanel>& PanelTemplate() const { return panelTemplate; }
        const Ref<SurveyMinigameBase>& Minigame() const { return minigame; }
        const Ref<SurveyMinigameBase>& SurveyGroupLeader() const { return surveyGroupLeader; }

    private:
        Ref<SurveyMinigamePanel> panelTemplate;
        Ref<SurveyMinigameBase> minigame, surveyGroupLeader;
    };
    Ref<SurveyMinigamePackage> GetSurveyMinigamePackage(const Ref<SurveyMinigameBase>& minigame,
                                                        const Ref<SurveyMinigameBase>& leader) const;
    void DisplayPanelContent(const SurveyMinigamePackage& package);
    void ContinueButtonVisibleHandler(SurveyMinigamePanel::ButtonState state);
    /// Forgets what is shown and what waits.
    void ClearStatus();

protected:
    void OnInitialize() override;
    /// A tap beside a survey is none of the answers.
    void OnClickBackgroundImpl() override {}

private:
    void ShowSurveyMinigameHandler(ShowSurveyMinigame& message);
    void SurveyMinigameOutroStartHandler(SurveyMinigameOutro& message);
    void OnQuit();

    Ref<SceneObject> contentParent;
    Ref<SceneObject> buttonsParent; ///< where they stand; with each question they mean something else
    Ref<SurveyMinigamePanel> sliderPanelTemplate, multipleChoicePanelTemplate, rankingPanelTemplate,
        freeTextPanelTemplate, introPanelTemplate, outroPanelTemplate;
    BoolObservable continueButtonVisible, canSkip, hasQuestions;

    Ref<ShowSurveyMinigame> currentShowEvent;
    Ref<SurveyMinigameOutro> currentOutroEvent;
    Ref<SurveyMinigamePanel> currentPanel;
    Ref<SurveyMinigamePackage> queuedContent; ///< waits behind an intro
    bool reportingSuppressed = false;
};

}
