/*
 * Reads the verbose switch from the preferences and keeps it until Preferences::Changes() gives
 * another number.
 */
#include "flow/engine/runs/FluxSwitches.h"

namespace merivo {

static constexpr const char* key = "Flux.DebugLevel[Verbose]";

void FluxSwitches::Ask() {
    isVerbose = Preferences::Number(key) > 0;
    known = Preferences::Changes();
}

void FluxSwitches::SetVerbose(bool value) { Preferences::SetNumber(key, value ? 1 : 0); }

}
