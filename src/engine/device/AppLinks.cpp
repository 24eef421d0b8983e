/*
 * Keeps the launch address and the event for later addresses together in one state, which lasts
 * until the engine ends.
 */
#include "engine/device/AppLinks.h"

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct State {
    std::string launchAddress;
    Event<std::string> activated;
};
PerRun<State> state;

}

const std::string& AppLinks::LaunchAddress() { return state->launchAddress; }
void AppLinks::SetLaunchAddress(std::string address) { state->launchAddress = std::move(address); }
Event<std::string>& AppLinks::Activated() { return state->activated; }

}
