#pragma once

#include "services/config/ProjectSettings.h"

namespace merivo {

/// Which of the learning backends the app talks to. The launch argument "env" chooses another one than the project's.
class ApiEnvironment {
public:
    /// Before the first scene, and before anybody reads what is stored. What learners do at another backend than the
    /// project's own lies in a folder of its own, as if this were another device: sign-in, waiting runs, variables.
    static void Init();
    static BackendEnvironment Current();
    static void SetCurrent(BackendEnvironment value);
    /// Also when it is the same; `SetCurrent` asks first.
    static void SetProjectEnvironment(BackendEnvironment value);
    /// For the tools around the app, which read it in the developers' settings.
    static void SetEditorEnvironment(BackendEnvironment value);
    /// "https://host/api"; a version and a path follow.
    static std::string BaseUrl();
};

}
