#pragma once

#include <functional>
#include <string>

namespace merivo {

enum class Platform { Windows, Mac, Linux, Android, Ios, WebGL };

/// What the app runs on, or is to take itself to run on.
class Device {
public:
    /// Android, the product's target, unless it was set.
    static Platform GetPlatform();
    static void SetPlatform(Platform value);

    /// Whether the app goes on while it is put aside.
    static bool RunsInBackground();
    static void SetRunsInBackground(bool value);

    /// Whether the device has any network at all, also one that leads nowhere.
    static bool IsNetworkReachable();
    /// Tests need none: their servers are on the same machine.
    static void SetNetworkReachable(bool value);

    /// Hands a web or mail address to the app that the learner has for it. Texts from outside say what is opened, so
    /// that everything else is refused with a warning.
    static void OpenUrl(const std::string& url);
    /// Tests open them elsewhere.
    static void SetUrlOpener(std::function<void(const std::string& url)> opener);
};

}
