/*
 * Keeps the message that was shown last next to the observables that bindings read. Messages enter
 * through the two handlers, and `ShowMessage` copies their contents over. The setters hand the
 * panel to the observable along with the value, so change a value through them and not in the
 * field.
 */
#pragma once

#include "model/notifications/FeedbackEventMessage.h"
#include "ui/components/XuiBindingMessage.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// Shows the messages that are sent to the name of its object, one at a time, and all feedback for the learner.
class XuiBindingMessageReceiver final : public XuiShowable {
    TYPE(XuiBindingMessageReceiver, XuiShowable)
    static void Describe(TypeBuilder<XuiBindingMessageReceiver>& type);

public:
    // Needs a message that can be changed: a calculated time is written into it and the countdown
    // lowers it further. Send a new one each time, as a used one holds only the rest of its time.
    void HandlePanelMessage(XuiBindingMessage& message);
    void HandleFeedbackMessage(const FeedbackEventMessage& feedback);
    // Replaces what is there at once, without a look at the name or a wait for hiding.
    void ShowMessage(const Ref<XuiBindingMessage>& message);

    std::string BindableHeader() const { return bindableHeader; }
    void SetBindableHeader(std::string value) { bindableHeader.Set(this, std::move(value)); }
    std::string BindableBody() const { return bindableBody; }
    void SetBindableBody(std::string value) { bindableBody.Set(this, std::move(value)); }
    Color BindableColor() const { return bindableColor; }
    void SetBindableColor(Color value) { bindableColor.Set(this, value); }
    Ref<Sprite> BindableSprite() const { return bindableSprite; }
    void SetBindableSprite(Ref<Sprite> value) { bindableSprite.Set(this, std::move(value)); }
    float BindableFloat() const { return bindableFloat; }
    void SetBindableFloat(float value) { bindableFloat.Set(this, value); }
    int BindableInt() const { return bindableInt; }
    void SetBindableInt(int value) { bindableInt.Set(this, value); }
    IEngineEvent<>& OnMessageReceived() { return onMessageReceived; }

protected:
    void OnInitialize() override;
    void Update() override;

private:
    StringObservable bindableHeader, bindableBody;
    ColorObservable bindableColor{Color::White()};
    SpriteObservable bindableSprite;
    FloatObservable bindableFloat;
    IntObservable bindableInt;
    Event<> onMessageReceived;
    // Empty until the first message is shown, and kept after the panel has hidden.
    Ref<XuiBindingMessage> currentMessage;
};

}
