/*
 * Keeps what the app takes its device to be, and asks the system about the network and to open
 * addresses. Reachability is looked up at each call until a value is set, which then wins. The
 * opener can be replaced, but the check of the address comes before it either way.
 */
#include "engine/device/Device.h"

#include <ifaddrs.h>
#include <net/if.h>

#include "engine/core/PerRun.h"
#include "engine/drawing/Sdl.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"

namespace merivo {

namespace {

void OpenWithSystem(const std::string& url) {
    if (SDL_OpenURL(url.c_str()) != 0) Console::Warning("The system can't open " + url);
}

struct DeviceState {
    Platform platform = Platform::Android;
    bool runsInBackground = false;
    std::optional<bool> isNetworkReachable; ///< unless it is to be looked up
    std::function<void(const std::string&)> openUrl = OpenWithSystem;
};
PerRun<DeviceState> deviceState;

/// Also when the system doesn't tell.
bool HasNetwork() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;
    bool isThere = false;
    constexpr unsigned connected = IFF_UP | IFF_RUNNING;
    // One interface is enough if it is up, running, not the loopback, and has an IPv4 or IPv6
    // address. The mask includes the loopback flag while the expected value doesn't, so that flag
    // must be unset. An interface may have no address at all, hence the test for null.
    for (auto* each = all; each; each = each->ifa_next)
        isThere |= each->ifa_addr && (each->ifa_flags & (connected | IFF_LOOPBACK)) == connected &&
                   (each->ifa_addr->sa_family == AF_INET || each->ifa_addr->sa_family == AF_INET6);
    freeifaddrs(all);
    return isThere;
}

bool IsAddress(std::string_view url) {
    auto begins = [url](std::string_view scheme) {
        return url.size() > scheme.size() && EqualsIgnoringCase(url.substr(0, scheme.size()), scheme);
    };
    return begins("https://") || begins("http://") || begins("mailto:");
}

}

Platform Device::GetPlatform() { return deviceState->platform; }
void Device::SetPlatform(Platform value) { deviceState->platform = value; }

bool Device::RunsInBackground() { return deviceState->runsInBackground; }
void Device::SetRunsInBackground(bool value) { deviceState->runsInBackground = value; }

bool Device::IsNetworkReachable() {
    return deviceState->isNetworkReachable ? *deviceState->isNetworkReachable : HasNetwork();
}
void Device::SetNetworkReachable(bool value) { deviceState->isNetworkReachable = value; }

void Device::OpenUrl(const std::string& url) {
    if (IsAddress(url)) deviceState->openUrl(url);
    else Console::Warning("Only web and mail addresses can be opened, not \"" + url + "\".");
}

void Device::SetUrlOpener(std::function<void(const std::string&)> opener) { deviceState->openUrl = std::move(opener); }

}
