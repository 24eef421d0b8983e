#pragma once

#include "services/config/Settings.h"

namespace merivo {

class ScenariosSettings : public SettingsAsset {
    TYPE(ScenariosSettings, SettingsAsset)
    static void Describe(TypeBuilder<ScenariosSettings>& type) {
        type.Field("ignoreScenarioAccess", &ScenariosSettings::ignoreScenarioAccess);
    }

public:
    /// Every learner gets every scenario, whatever the backend says.
    bool ignoreScenarioAccess = false;
};

}
