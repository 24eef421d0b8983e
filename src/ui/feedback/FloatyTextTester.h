/*
 * Declares a component that sends floating notifications when its methods are called, with
 * variants for location, tween and prototype. The two with a fixed score go through SendScore,
 * which gets 100 for a success and -100 for a failure.
 */
#pragma once

#include "ui/feedback/FloatyNotification.h"

namespace merivo {

/// Sends floating texts of each kind when its methods are called, to see how a screen shows them.
class FloatyTextTester final : public Component {
    TYPE(FloatyTextTester, Component)
    static void Describe(TypeBuilder<FloatyTextTester>& type);

public:
    void SendTestMessage();
    void SendPositiveTestMessage() { SendScore("Riktig!", 100); }
    void SendNegativeTestMessage() { SendScore("Feil!", -100); }
    void SendTestMessageCustomLocation();
    void SendTestMessageCustomLocationMovable();
    void SendTestMessageCustomScreenLocation();
    void SendTestMessageWithTweenOverride();
    void SendTestMessageWithPrototypeOverride();
    void SendTestMessageWithOverrides();
    void AnimateCustomLocation();

protected:
    void Created() override;

private:
    std::string Text() const;
    std::optional<EventLocation> AtCursor() const;
    // Takes a function that makes the notification, not a finished one, so a fresh one can be made
    // at each call.
    void Send(const std::function<Ref<FloatyNotification>()>& make) const;
    void SendScore(const char* text, int score);

    std::string textMessage = "<color=#FF0000>Test message</color>";
    Color color = Color::Red();
    Ref<SceneObject> customLocation, prototypeOverrideSceneObject;
    Ref<UiRect> fakeCursor;
    int duplicates = 1;
};

}
