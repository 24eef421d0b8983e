#pragma once

#include "engine/files/Preferences.h"

namespace merivo {

/// Whether flows write down each step. Kept with the preferences, and asked anew at each step.
class FluxSwitches {
public:
    static bool Verbose() {
        if (Preferences::Changes() != known) Ask();
        return isVerbose;
    }
    static void SetVerbose(bool value);

private:
    // A look-up for each step would take longer than the step.
    static void Ask();
    static inline int known = -1;
    static inline bool isVerbose = false;
};

}
