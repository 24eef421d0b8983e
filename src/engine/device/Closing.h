#pragma once

#include "engine/events/Event.h"

namespace merivo {

/// Somebody closes the window. Who would lose something by that asks first.
class Closing {
public:
    /// A listener that asks the learner calls `Wait`, and then `Engine::Quit` or `GoOn`.
    static Event<>& Requested();
    static void Wait();
    static void GoOn();

    /// The window's call. Whether the app should end now: nobody asks, or the question was there already.
    static bool Request();
};

}
