/*
 * Turns messages from the bus into the bindable values of a panel and takes the panel away when
 * its time is up. Feedback is wrapped in a message and joins the same path: `HandlePanelMessage`
 * checks the name and settles the time, `ShowMessage` fills the values, and `Update` counts down.
 * The time that is left lives in the message itself, which is why `currentMessage` has to outlast
 * the handler.
 */
#include "ui/components/XuiBindingMessageReceiver.h"

#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/ReadSpeedGuestimator.h"

namespace merivo {

void XuiBindingMessageReceiver::Describe(TypeBuilder<XuiBindingMessageReceiver>& type) {
    using Self = XuiBindingMessageReceiver;
    type.Field("OnMessageReceived", &Self::onMessageReceived)
        .Refers(&Self::currentMessage)
        .Property("BindableHeader", &Self::bindableHeader)
        .Property("BindableBody", &Self::bindableBody)
        .Property("BindableColor", &Self::bindableColor)
        .Property("BindableSprite", &Self::bindableSprite)
        .Property("BindableFloat", &Self::bindableFloat)
        .Property("BindableInt", &Self::bindableInt);
}

void XuiBindingMessageReceiver::OnInitialize() {
    BaseClass::OnInitialize();
    EventBus::Subscribe(Bind<&XuiBindingMessageReceiver::HandlePanelMessage>(this));
    EventBus::Subscribe(Bind<&XuiBindingMessageReceiver::HandleFeedbackMessage>(this));
}

void XuiBindingMessageReceiver::HandleFeedbackMessage(const FeedbackEventMessage& feedback) {
    // Carries the name of this very object, so it passes the check in `HandlePanelMessage`.
    auto message = New<XuiBindingMessage>(Name(), DisplayTimeLogic::Calculated);
    message->body = feedback.body;
    HandlePanelMessage(*message);
}

void XuiBindingMessageReceiver::HandlePanelMessage(XuiBindingMessage& message) {
    if (message.nameOfReceiver != Name()) return;
    switch (message.timeLogic) {
        case DisplayTimeLogic::Indefinite:
        case DisplayTimeLogic::Manual:
            break;
        case DisplayTimeLogic::Calculated:
            message.displaySeconds = ReadSpeedGuestimator::Guestimate(message.body);
            break;
        default:
            ThrowUnknown("timeLogic", message.timeLogic);
    }
    // The lambda keeps a `Ref`, because it may run after this call has returned.
    AfterHiding(Bind(this, [this, message = Ref(&message)] { ShowMessage(message); }));
    onMessageReceived.Invoke();
}

void XuiBindingMessageReceiver::ShowMessage(const Ref<XuiBindingMessage>& message) {
    currentMessage = message;
    if (message->sprite) SetBindableSprite(message->sprite);
    // Zero alpha counts as no colour, and the panel keeps the one it has.
    if (message->color.a > 0) SetBindableColor(message->color);
    SetBindableHeader(message->header);
    SetBindableBody(message->body);
    SetBindableFloat(message->floatNumber);
    Show();
}

void XuiBindingMessageReceiver::Update() {
    if (!currentMessage || currentMessage->timeLogic == DisplayTimeLogic::Indefinite) return;
    currentMessage->displaySeconds -= Clock::DeltaTime();
    // The time also runs while the panel is still coming in, but it is hidden only once fully
    // shown: with 2 s and a transition of 0.5 s, about 1.5 s are left to read.
    if (State() == TransitionState::Shown && currentMessage->displaySeconds < 0) Hide();
}

}
