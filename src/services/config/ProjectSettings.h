#pragma once

#include "services/config/Settings.h"

namespace merivo {

/// Where content comes from: files beside the package, the package itself, or the content server.
enum class ContentSource { StreamingAssets = 0, Resources = 1, Server = 2 };
enum class ContentServer { Local = 0, Test = 1, Production = 2, Dev = 3 };
enum class BackendEnvironment { Staging = 0, Production = 1, QA = 2 };

/// What the build talks to.
class ProjectSettings : public SettingsAsset {
    TYPE(ProjectSettings, SettingsAsset)
    static void Describe(TypeBuilder<ProjectSettings>& type);

public:
    ContentSource GetContentSource() const { return contentSource; }
    BackendEnvironment GetBackendEnvironment() const { return backendEnvironment; }
    void SetBackendEnvironment(BackendEnvironment value);

private:
    ContentSource contentSource = ContentSource::Server;
    BackendEnvironment backendEnvironment = BackendEnvironment::Production;
};

}
