/*
 * Keeps the choice of backend in the project settings and builds the base address from it. A valid
 * launch argument overwrites the stored choice when `launchArgument` is first dereferenced, so
 * reading or setting the project's environment dereferences it before touching the settings. The
 * editor's environment is a separate setting, which `BaseUrl` doesn't consult.
 */
#include "services/backend/ApiEnvironment.h"

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "services/config/AppArgs.h"
#include "services/config/DeploymentSettings.h"
#include "services/config/DeveloperSettings.h"

namespace merivo {

static std::string Change(BackendEnvironment from, BackendEnvironment to) {
    return Value(from).ToText() + " -> " + Value(to).ToText();
}

// Reads the settings directly and not through `Current`: `LaunchArgument` calls this while it is
// being constructed, and `Current` would dereference it again.
static void StoreEnvironment(BackendEnvironment value) {
    auto& settings = Settings::Get<ProjectSettings>();
    Console::Warning("API => Changing project backend environment: " + Change(settings.GetBackendEnvironment(), value));
    settings.SetBackendEnvironment(value);
}

namespace {

struct LaunchArgument {
    LaunchArgument() {
        auto name = AppArgs::TryGet("env");
        if (!name) return;
        BackendEnvironment environment;
        if (!ReadScalar(*name, TypeOf<BackendEnvironment>(), &environment)) {
            Console::Warning("Invalid BackendEnvironment value: " + *name);
            return;
        }
        // The project's own backend keeps the data folder as it is; another one gets a subfolder
        // with its name.
        if (environment != As<ProjectSettings>(Settings::GetAsset(TypeOf<ProjectSettings>()))->GetBackendEnvironment())
            Files::SetDataFolder(Files::DataFolder() + "/" + Value(environment).ToText());
        StoreEnvironment(environment);
    }
};
PerRun<LaunchArgument> launchArgument;

}

BackendEnvironment ApiEnvironment::Current() {
    *launchArgument;
    return Settings::Get<ProjectSettings>().GetBackendEnvironment();
}

void ApiEnvironment::Init() { Current(); }

void ApiEnvironment::SetProjectEnvironment(BackendEnvironment value) {
    *launchArgument; // read later, it would undo this
    StoreEnvironment(value);
}

void ApiEnvironment::SetCurrent(BackendEnvironment value) {
    // `Current` applies the launch argument before the comparison, so an equal value can return
    // without storing it again.
    BackendEnvironment old = Current();
    if (value == old) return;
    Console::Log("ApiEnvironment.Current: " + Change(old, value));
    SetProjectEnvironment(value);
}

void ApiEnvironment::SetEditorEnvironment(BackendEnvironment value) {
    auto& settings = Settings::Get<DeveloperSettings>();
    Console::Warning("API => Changing editor backend environment: " + Change(settings.GetBackendEnvironment(), value));
    settings.SetBackendEnvironment(value);
}

std::string ApiEnvironment::BaseUrl() {
    auto& deployment = Settings::Get<DeploymentSettings>();
    switch (Current()) {
        case BackendEnvironment::Staging:
            return deployment.stagingApiHost + "/api";
        case BackendEnvironment::Production:
            return deployment.productionApiHost + "/api";
        case BackendEnvironment::QA:
            return deployment.qaApiHost + "/api";
    }
    // Reached by a value outside the three cases, so a new backend needs its own case above.
    throw ArgumentOutOfRangeException("Current");
}

}
