#pragma once

#include "engine/events/Event.h"

namespace merivo {

/// The addresses with which the system opens the app, such as `acme-demo://open?access=…`.
class AppLinks {
public:
    /// The one that started it; empty after a normal start.
    static const std::string& LaunchAddress();
    static void SetLaunchAddress(std::string address);
    /// Those that come while it runs.
    static Event<std::string>& Activated();
};

}
