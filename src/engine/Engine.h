#pragma once

#include "engine/events/Event.h"

namespace merivo {

/// The platform under the app: one for each run. Everything happens inside `Step`.
class Engine {
public:
    Engine();
    /// Unloads all scenes, with their hooks, while files and preferences still work; then forgets every static state.
    ~Engine();
    Engine(const Engine&) = delete;

    /// One frame. The real loop passes the measured time, tests what they like.
    void Step(double seconds = 1.0 / 60);

    /// False once the app is on its way out: its objects still have their last hooks then.
    static bool IsPlaying();

    /// Asks whoever calls `Step` to end the run after this frame.
    static void Quit();
    static bool IsQuitting();

    /// Runs once at the end of the frame, in the order of the calls; what is asked for there waits for the next end.
    static void AtEndOfFrame(Action<> action);

    // Tell all components.
    /// The app was put aside, or comes back. The learner's time and all sounds wait; what the network brings goes on.
    static void SetPaused(bool isPaused);
    static void SetFocused(bool hasFocus);

private:
    void EndFrame();
};

}
