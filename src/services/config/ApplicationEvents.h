#pragma once

#include "engine/scene/Component.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

/// The system puts the app aside, or brings it back. What must not be lost is saved now.
class ApplicationPauseEvent : public EventMessage {
    TYPE(ApplicationPauseEvent, EventMessage)
public:
    explicit ApplicationPauseEvent(bool pause) : pause(pause) {}
    bool Pause() const { return pause; }

private:
    bool pause;
};

/// The app is about to end.
class ApplicationQuitEvent : public EventMessage {
    TYPE(ApplicationQuitEvent, EventMessage)
};

/// Tells everybody on the event bus when the app is paused.
class ApplicationEventHelper : public Component {
    TYPE(ApplicationEventHelper, Component)
public:
    /// After the first scene.
    static void Init();

private:
    void ApplicationFocused(bool hasFocus) override;
    void ApplicationPaused(bool isPaused) override;
};

}
