#pragma once

namespace merivo {

/// Whether flows write down each step. Kept with the preferences, and asked anew at each step.
class FluxSwitches {
public:
    static bool IsVerbose();
    static void SetVerbose(bool value);
};

}
