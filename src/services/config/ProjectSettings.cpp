/*
 * Describes the project's settings for their record, and changes the backend environment with a
 * log line for each real change.
 */
#include "services/config/ProjectSettings.h"

#include "engine/log/Console.h"

namespace merivo {

void ProjectSettings::Describe(TypeBuilder<ProjectSettings>& type) {
    type.Field("contentSource", &ProjectSettings::contentSource)
        .Field("backendEnvironment", &ProjectSettings::backendEnvironment);
}

void ProjectSettings::SetBackendEnvironment(BackendEnvironment value) {
    if (value == backendEnvironment) return;
    // Logged before the assignment, because the message needs the old value as well.
    Console::Log("ProjectSettings.BackendEnvironment: " + Value(backendEnvironment).ToText() + " -> " +
                 Value(value).ToText());
    backendEnvironment = value;
}

}
