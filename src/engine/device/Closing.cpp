/*
 * Decides whether a request to close ends the app: a listener can hold it back with `Wait`, but a
 * second request during that wait goes through.
 */
#include "engine/device/Closing.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

namespace {

struct ClosingState {
    Event<> requested;
    bool waits = false;
};
PerRun<ClosingState> closingState;

}

Event<>& Closing::Requested() { return closingState->requested; }
void Closing::Wait() { closingState->waits = true; }
void Closing::GoOn() { closingState->waits = false; }

bool Closing::Request() {
    if (closingState->waits) return true;
    Console::Guard(nullptr, [] { closingState->requested.Invoke(); });
    // Read again, since a listener may have called `Wait`.
    return !closingState->waits;
}

}
