#pragma once

#include "services/config/Settings.h"

namespace merivo {

class DialogSettings : public SettingsAsset {
    TYPE(DialogSettings, SettingsAsset)
    static void Describe(TypeBuilder<DialogSettings>& type);

public:
    bool autoProgessPlayerDialog = false; ///< a single alternative is taken without waiting for the learner
    float minimumNpcDialogBoxDisplayWaitTime = 3;
    bool useLegacyScores = false;
    bool allowTapToProgress = false; ///< a touch skips the line of an NPC
};

}
