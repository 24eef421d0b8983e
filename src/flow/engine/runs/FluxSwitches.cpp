#include "flow/engine/runs/FluxSwitches.h"

#include "engine/files/Preferences.h"

namespace merivo {

static constexpr const char* key = "Flux.DebugLevel[Verbose]";

bool FluxSwitches::IsVerbose() {
    // A look-up for each step would take longer than the step.
    static int known = -1;
    static bool isVerbose = false;
    if (int changes = Preferences::Changes(); changes != known) {
        isVerbose = Preferences::Number(key) > 0;
        known = Preferences::Changes();
    }
    return isVerbose;
}

void FluxSwitches::SetVerbose(bool value) { Preferences::SetNumber(key, value ? 1 : 0); }

}
