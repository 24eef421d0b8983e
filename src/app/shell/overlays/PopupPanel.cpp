/*
 * Shows popups on pooled panels and hands each answer back through the popup's promise.
 * PopupManager hears a Popup on the event bus, takes a free panel or copies the template, and
 * ShowPopup fills that panel. A button only stores its answer and starts the closing;
 * OnHideComplete then resolves the popup. The panel is free again when its popup is let go and the
 * closing has ended.
 */
#include "app/shell/overlays/PopupPanel.h"

#include "engine/ui/Canvas.h"
#include "foundation/events/EventBus.h"
#include "gui/Fader.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

void PopupPanel::Describe(TypeBuilder<PopupPanel>& type) {
    type.Field("dialog", &PopupPanel::dialog)
        .Field("headline", &PopupPanel::headline)
        .Refers(&PopupPanel::currentPromptEvent)
        .Property("Title", &PopupPanel::Title)
        .Property("Content", &PopupPanel::Content)
        .Property("AcceptText", &PopupPanel::AcceptText)
        .Property("DeclineText", &PopupPanel::DeclineText)
        .Property("ShowTitle", &PopupPanel::ShowTitle)
        .Property("ShowContent", &PopupPanel::ShowContent)
        .Property("ShowAccept", &PopupPanel::ShowAccept)
        .Property("ShowDecline", &PopupPanel::ShowDecline)
        .Property("IsWarning", &PopupPanel::IsWarning)
        .Method("AcceptButtonClicked", &PopupPanel::AcceptButtonClicked)
        .Method("DeclineButtonClicked", &PopupPanel::DeclineButtonClicked);
}

// The state is asked as well, because a popup that is rejected clears currentPromptEvent while its
// panel is still leaving.
bool PopupPanel::IsFree() {
    return !Panel()->IsShown() && Panel()->State() != TransitionState::HideTransition && !currentPromptEvent;
}

void PopupPanel::ShowPopup(const Ref<Popup>& popup) {
    SetTitle(popup->title.value_or(""));
    SetContent(popup->content.value_or(""));
    SetAcceptText(popup->acceptText.value_or(""));
    SetDeclineText(popup->declineText.value_or(""));
    // An empty text has its place, a missing one has none.
    SetShowTitle(popup->title.has_value());
    SetShowContent(popup->content.has_value());
    SetShowAccept(popup->acceptText.has_value());
    SetShowDecline(popup->declineText.has_value());
    SetIsWarning(popup->isWarning);
    Place(popup->isInScene);
    RaiseOverCover();
    currentPromptEvent = popup;
    currentAnswer = {};
    // Panels are reused, so a rejection is heeded only while its popup is still the current one.
    // With the event cleared, OnHideComplete neither warns nor resolves.
    popup->GetPromise().Catch(this, [this, popup](const std::exception_ptr&) {
        if (popup != currentPromptEvent) return;
        currentPromptEvent = nullptr; // who asked needs no answer any more
        Hide();
    });
    Show();
}

void PopupPanel::Place(bool below) {
    constexpr float headlineInScene = 24, headlineOfQuestion = 20;
    if (headline) headline->SetFontSize(below ? headlineInScene : headlineOfQuestion);
    if (!dialog) return;
    // Low enough to lie over the button for the map, not beside it.
    constexpr float Edge = 20;
    // In the scene the dialog's lower edge sits 20 units above the bottom of its parent: anchors
    // and pivot at 0, offset 20. Otherwise 0.5 for both and an offset of 0 centre it. The x values
    // stay as they are.
    const float height = below ? 0 : 0.5f;
    dialog->SetAnchorMin({dialog->AnchorMin().x, height});
    dialog->SetAnchorMax({dialog->AnchorMax().x, height});
    dialog->SetPivot({dialog->Pivot().x, height});
    dialog->SetAnchoredPosition({dialog->AnchoredPosition().x, below ? Edge : 0});
}

/// A flow can ask before it opens the screen. Behind the cover nobody could answer, and it would wait for ever.
void PopupPanel::RaiseOverCover() {
    constexpr int aboveAllCovers = 1100;
    const bool isCovered =
        (Fader::Exists() && Fader::IsFadedOut()) || (LoadingScreen::Exists() && LoadingScreen::IsShown());
    // Set to 0 again for an uncovered popup, since the panel may have been raised for an earlier
    // one.
    Host().GetOrAddComponent<Canvas>()->SetSortingOrder(isCovered ? aboveAllCovers : 0);
}

void PopupPanel::Answer(PopupAnswer answer, const char* line) {
    if (Allow(DebugFilter(), DebugLevel::Verbose)) Console::Log(Log::Message(this, line), this);
    // Stored before Hide, because OnHideComplete reads it when the panel has gone.
    currentAnswer = answer;
    Hide();
}

void PopupPanel::OnHideComplete() {
    OverlayPanel::OnHideComplete();
    if (currentPromptEvent && !currentAnswer && Allow(DebugFilter(), DebugLevel::Warning))
        Console::Warning("Completed hiding prompt for '" + title + "', but no answer was given.", this);
    // Whoever is told may ask again at once, and get this panel.
    auto popup = std::exchange(currentPromptEvent, nullptr);
    // Both members are emptied before Resolve; emptied after it, they could lose a new popup that
    // the caller has just put here.
    auto answer = std::exchange(currentAnswer, std::nullopt);
    if (popup && answer) popup->Resolve(*answer);
}

void PopupPanel::Destroyed() {
    if (currentPromptEvent) currentPromptEvent->Reject(CancelledException("The popup was taken away."));
}

void PopupManager::Describe(TypeBuilder<PopupManager>& type) {
    type.Field("debugFilter", &PopupManager::debugFilter)
        .Field("panelTemplate", &PopupManager::panelTemplate)
        .Refers(&PopupManager::pool)
        .Method("Test", &PopupManager::Test);
}

void PopupManager::Created() {
    // The template is itself the first panel, so a single popup needs no copy.
    pool.push_back(panelTemplate);
    panelTemplate->Host().SetActive(false);
    EventBus::Subscribe(Bind<&PopupManager::OnPopup>(this));
}

void PopupManager::SpawnPopup(const Ref<Popup>& popup) {
    if (Allow(debugFilter, DebugLevel::Info)) Console::Log("Spawning popup '" + popup->title.value_or("") + "'", this);
    GetOrCreatePopupPanel()->ShowPopup(popup);
}

Ref<PopupPanel> PopupManager::GetOrCreatePopupPanel() {
    for (auto& panel : pool)
        if (panel->IsFree()) return panel;
    if (Allow(debugFilter, DebugLevel::Verbose)) Console::Log("Creating new Popup instance.", this);
    // Reached when no panel is free: three popups at once need two copies beside the template.
    // Created has switched the template off, so a copy is switched on and initialized before
    // ShowPopup uses it.
    auto panel = Instantiate(panelTemplate, &Host());
    panel->Host().SetActive(true);
    panel->GetComponent<XuiShowable>()->Initialize();
    pool.push_back(panel);
    return panel;
}

}
