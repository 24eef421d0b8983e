/*
 * Turns feedback messages from the event bus into a card on a panel and takes it away when its
 * time is up. A message that comes while a card is visible waits in a single slot, where a newer
 * one replaces it. The old card is then hidden, and the panel's hide-complete event brings the
 * waiting one. That chain depends on the subscriptions that Created makes on the panel.
 */
#include "dialogue/views/FeedbackHandlerPanel.h"

#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/ReadSpeedGuestimator.h"

namespace merivo {

void FeedbackHandlerPanel::Describe(TypeBuilder<FeedbackHandlerPanel>& type) {
    using View = FeedbackHandlerPanel;
    type.Field("debugFilter", &View::debugFilter)
        .Field("color", &View::color)
        .Refers(&View::panel)
        .Property("TitleText", &View::TitleText, &View::SetTitleText)
        .Property("FeedbackText", &View::FeedbackText, &View::SetFeedbackText)
        .Property("Color", &View::Color, &View::SetColor);
}

Ref<ISupervisedPanel> FeedbackHandlerPanel::Panel() {
    if (!panel) panel = Host().FindBelow<ISupervisedPanel>(Inactive::Include);
    return panel;
}

void FeedbackHandlerPanel::Created() {
    SetTitleText("");
    SetFeedbackText("");
    // Keeps the colour this component was set up with before a message changes it; HandleHidden
    // goes back to it.
    defaultColor = nextColor = Color();
    if (!Panel()) return Console::Error("FeedbackHandlerPanel has no panel to show its messages on.", this);
    // If this component sits on the panel's own object, deactivating that would run Disabled and
    // drop the subscriptions for later messages.
    panel->SetDeactivateOnHide(false);
    panel->Events().OnHideComplete().Subscribe(Bind<&FeedbackHandlerPanel::HandleHidden>(this));
    panel->Events().OnShowStart().Subscribe(Bind(this, [this] { isVisible = true; }));
}

void FeedbackHandlerPanel::SetSubscriptions(bool subscribed) {
    if (Allow(debugFilter, DebugLevel::Verbose))
        Console::Log(Log::Message(this, subscribed ? "Subscribing" : "Unsubscribing"), this);
    EventBus::SetSubscribed(subscribed, Bind<&FeedbackHandlerPanel::HandleFeedback>(this));
    EventBus::SetSubscribed<DialogEvent::Pause>(subscribed, Bind<&FeedbackHandlerPanel::HandleDialogGone>(this));
    EventBus::SetSubscribed<DialogEvent::End>(subscribed, Bind<&FeedbackHandlerPanel::HandleDialogGone>(this));
}

void FeedbackHandlerPanel::ShowInternal(Transition transition) {
    if (Panel()) panel->Show(Bind<&FeedbackHandlerPanel::OnBecameShown>(this), transition);
}

void FeedbackHandlerPanel::HideInternal(Transition transition) {
    if (Panel()) panel->Hide(Bind<&FeedbackHandlerPanel::OnBecameHidden>(this), transition);
}

void FeedbackHandlerPanel::HandleFeedback(const FeedbackEventMessage& message) {
    ShowFeedback(message.body, message.displaySeconds, message.title,
                 message.decoration ? message.decoration->backgroundColor : merivo::Color::Black());
}

void FeedbackHandlerPanel::ShowFeedback(const std::string& feedback, float displaySeconds, const std::string& title,
                                        std::optional<merivo::Color> colour) {
    if (!Panel()) return;
    if (displaySeconds < 0.01f) displaySeconds = ReadSpeedGuestimator::Guestimate(feedback);
    // The transition is added to the reading time: at 10 s, with 3 s to show and 0.5 s to come in,
    // the card stays until 13.5 s.
    hideTime = Clock::Time() + displaySeconds + panel->TransitionDuration();
    nextTitle = title;
    nextText = feedback;
    nextColor = colour.value_or(defaultColor);
    if (isVisible) return Hide(); // the new one comes when the former is gone
    if (colour) SetColor(*colour);
    SetTitleText(title);
    SetFeedbackText(feedback);
    Show();
}

void FeedbackHandlerPanel::Update() {
    if (Panel() && panel->State() == TransitionState::Shown && Clock::Time() > hideTime) Hide();
}

void FeedbackHandlerPanel::HandleHidden() {
    // Cleared ahead of Show below, whose start event sets it again.
    isVisible = false;
    // A direct show leaves its text in nextText, so equal texts mean that nothing waits. A card
    // from the slot leaves nextText empty, which ends the chain too.
    if (nextText.empty() || nextText == FeedbackText()) return SetColor(defaultColor);
    SetColor(nextColor);
    SetTitleText(std::exchange(nextTitle, {}));
    SetFeedbackText(std::exchange(nextText, {}));
    Show();
}

}
