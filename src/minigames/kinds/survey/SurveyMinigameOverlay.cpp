/*
 * Shows intros, surveys and outros over the pages and answers the promise events that asked for
 * them. An event waits in currentShowEvent or currentOutroEvent until a button resolves it:
 * ProgressSurvey answers a survey with true, CancelSurveyAndCloseOverlay with false. Behind an
 * intro the survey waits in queuedContent while its event stays open. Answering a survey does not
 * hide the overlay, because another may follow; the outro event at the end of the group leads to
 * that.
 */
#include "minigames/kinds/survey/SurveyMinigameOverlay.h"

#include "engine/input/Unread.h"
#include "minigames/framework/MinigameResult.h"
#include "minigames/portrait/Util.h"

namespace merivo::portrait {

SurveyMinigameOverlay::SurveyMinigamePackage::SurveyMinigamePackage(Ref<SurveyMinigamePanel> panelTemplate,
                                                                    Ref<SurveyMinigameBase> minigame,
                                                                    Ref<SurveyMinigameBase> surveyGroupLeader)
    : panelTemplate(std::move(panelTemplate)),
      minigame(std::move(minigame)),
      surveyGroupLeader(std::move(surveyGroupLeader)) {
    // The parameter of the same name has been moved from by now, so the check must read the
    // member.
    if (!this->surveyGroupLeader)
        throw ArgumentException("A survey minigame must have a group leader when packing", "surveyGroupLeader");
}

void SurveyMinigameOverlay::Describe(TypeBuilder<SurveyMinigameOverlay>& type) {
    type.Field("contentParent", &SurveyMinigameOverlay::contentParent)
        .Field("buttonsParent", &SurveyMinigameOverlay::buttonsParent)
        .Field("sliderPanelTemplate", &SurveyMinigameOverlay::sliderPanelTemplate)
        .Field("multipleChoicePanelTemplate", &SurveyMinigameOverlay::multipleChoicePanelTemplate)
        .Field("rankingPanelTemplate", &SurveyMinigameOverlay::rankingPanelTemplate)
        .Field("freeTextPanelTemplate", &SurveyMinigameOverlay::freeTextPanelTemplate)
        .Field("introPanelTemplate", &SurveyMinigameOverlay::introPanelTemplate)
        .Field("outroPanelTemplate", &SurveyMinigameOverlay::outroPanelTemplate)
        .Property("ContinueButtonVisible", &SurveyMinigameOverlay::continueButtonVisible)
        .Property("CanSkip", &SurveyMinigameOverlay::canSkip)
        .Property("HasQuestions", &SurveyMinigameOverlay::hasQuestions)
        .Refers(&SurveyMinigameOverlay::currentShowEvent)
        .Refers(&SurveyMinigameOverlay::currentOutroEvent)
        .Refers(&SurveyMinigameOverlay::currentPanel)
        .Refers(&SurveyMinigameOverlay::queuedContent)
        .Method("ProgressSurvey", &SurveyMinigameOverlay::ProgressSurvey)
        .Method("CancelSurveyAndCloseOverlay", &SurveyMinigameOverlay::CancelSurveyAndCloseOverlay)
        .Method("SuppressReporting", &SurveyMinigameOverlay::SuppressReporting);
}

void SurveyMinigameOverlay::OnInitialize() {
    EventBus::Subscribe(Bind<&SurveyMinigameOverlay::ShowSurveyMinigameHandler>(this));
    EventBus::Subscribe(Bind<&SurveyMinigameOverlay::SurveyMinigameOutroStartHandler>(this));
    EventBus::Subscribe<MinigameQuitMessage>(Bind<&SurveyMinigameOverlay::OnQuit>(this));
}

// The events are dropped here without an answer. Whoever still has to resolve one must copy it
// first, as CancelSurveyAndCloseOverlay does.
void SurveyMinigameOverlay::ClearStatus() {
    currentShowEvent = nullptr;
    currentOutroEvent = nullptr;
    currentPanel = nullptr;
    queuedContent = nullptr;
    reportingSuppressed = false;
}

void SurveyMinigameOverlay::OnQuit() {
    ClearStatus();
    if (Panel()->IsShownOrInShowTransision()) Hide();
}

// What is shown

void SurveyMinigameOverlay::ShowSurveyMinigameHandler(ShowSurveyMinigame& message) {
    // This also resets reportingSuppressed, so that holding back one survey's report doesn't hold
    // back the next one's.
    ClearStatus();
    // An unsupported type throws here, before the event is stored and the overlay is shown.
    const auto package = GetSurveyMinigamePackage(message.Minigame(), message.SurveyGroupLeader());
    currentShowEvent = &message;
    hasQuestions.Set(this, true);
    if (PanelState() != TransitionState::Shown) Show();
    // Only the first survey of a group is its own leader, so the intro isn't repeated for those
    // that follow.
    if (message.Minigame()->hasIntro && message.Minigame() == message.SurveyGroupLeader()) {
        DisplayPanelContent({introPanelTemplate, nullptr, message.SurveyGroupLeader()});
        queuedContent = package;
    } else {
        DisplayPanelContent(*package);
    }
}

// Only the type is checked here; a template that was never set is noticed in DisplayPanelContent.
Ref<SurveyMinigameOverlay::SurveyMinigamePackage> SurveyMinigameOverlay::GetSurveyMinigamePackage(
    const Ref<SurveyMinigameBase>& minigame, const Ref<SurveyMinigameBase>& leader) const {
    auto& panelTemplate = As<SurveySliderMinigame>(minigame)           ? sliderPanelTemplate
                          : As<SurveyMultipleChoiceMinigame>(minigame) ? multipleChoicePanelTemplate
                          : As<SurveyRankingMinigame>(minigame)        ? rankingPanelTemplate
                          : As<SurveyFreeTextMinigame>(minigame)
                              ? freeTextPanelTemplate
                              : throw ArgumentException("Unsupported survey minigame type", "minigame");
    return New<SurveyMinigamePackage>(panelTemplate, minigame, leader);
}

void SurveyMinigameOverlay::DisplayPanelContent(const SurveyMinigamePackage& package) {
    // Returns before the children are deleted, so the content on the screen stays.
    if (!package.PanelTemplate()) return Console::Error("Unable to find template for survey minigame", this);
    Util::DeleteChildren(*contentParent, false);
    currentPanel = Instantiate(package.PanelTemplate(), contentParent.Get());
    // The panel is subscribed to only after this call, so the first state of the button comes as
    // the return value and is passed to the handler by hand. The survey is null for intros and
    // outros.
    const auto state = currentPanel->Populate(package.Minigame());
    canSkip.Set(this, package.SurveyGroupLeader()->canSkip);
    currentPanel->ContinueButtonVisibleChanged().Subscribe(
        Bind<&SurveyMinigameOverlay::ContinueButtonVisibleHandler>(this));
    ContinueButtonVisibleHandler(state);
    Unread::Mark(*buttonsParent, package.Minigame() ? Unread::Kind::Question : Unread::Kind::Plain);
}

void SurveyMinigameOverlay::ContinueButtonVisibleHandler(SurveyMinigamePanel::ButtonState state) {
    continueButtonVisible.Set(this, state == SurveyMinigamePanel::ButtonState::Visible);
}

// With an outro to show, the message is kept and ProgressSurvey resolves it later. Without one, or
// when the group was skipped, the overlay closes and the answer is given at once.
void SurveyMinigameOverlay::SurveyMinigameOutroStartHandler(SurveyMinigameOutro& message) {
    if (message.SurveyGroupLeader()->hasOutro && !message.IsSkipping()) {
        hasQuestions.Set(this, false);
        DisplayPanelContent({outroPanelTemplate, nullptr, message.SurveyGroupLeader()});
        currentOutroEvent = &message;
        return;
    }
    if (Panel()->IsShownOrInShowTransision()) Hide();
    message.Resolve();
}

// Buttons

void SurveyMinigameOverlay::ProgressSurvey() {
    // Each member is emptied before its content is used. Resolving an event may bring the next
    // survey at once, and clearing the members afterwards would wipe out what its handler had
    // stored.
    if (auto panel = std::exchange(currentPanel, nullptr)) {
        panel->ContinueButtonVisibleChanged().RemoveListener(
            Bind<&SurveyMinigameOverlay::ContinueButtonVisibleHandler>(this));
        // Whatever becomes of the answer, the learner goes on.
        if (!reportingSuppressed) Console::Guard(panel, [&] { panel->ReportResult(); });
    }
    // The order of these steps carries a group through. For a single survey with intro and outro,
    // the first press shows the survey, the second resolves its event with true, and the third
    // hides the overlay and resolves the outro.
    if (auto next = std::exchange(queuedContent, nullptr)) return DisplayPanelContent(*next);
    if (auto shown = std::exchange(currentShowEvent, nullptr); shown.Get()) return shown->Resolve(true);
    Hide();
    if (auto outro = std::exchange(currentOutroEvent, nullptr); outro.Get()) outro->Resolve();
    else Console::Error("Current show event is null for survey minigame", this);
}

void SurveyMinigameOverlay::CancelSurveyAndCloseOverlay() {
    // Copied because ClearStatus empties both members before they are resolved.
    const auto shown = currentShowEvent;
    const auto outro = currentOutroEvent;
    if (!shown.Get() && !outro.Get())
        return Console::Error("Current show event is null for survey minigame, and outro event", this);
    ClearStatus();
    Unread::Mark(*buttonsParent); // they stay until the other questions have been passed over
    // The overlay stays open here. The page takes false as a skip and passes it on through its
    // group, and the outro message at the end then hides the overlay.
    if (shown.Get()) return shown->Resolve(false);
    Hide();
    // Skipping an outro counts as having seen it, since its event carries no value.
    outro->Resolve();
}

}
