#pragma once

#include "services/config/ProjectSettings.h"

namespace merivo {

/// Which of the learning backends the app talks to. The launch argument "env" chooses another one than the project's.
class ApiEnvironment {
public:
    static BackendEnvironment Current();
    static void SetCurrent(BackendEnvironment value);
    /// "https://host/api"; a version and a path follow.
    static std::string BaseUrl();
};

}
