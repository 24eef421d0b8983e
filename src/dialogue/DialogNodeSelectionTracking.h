#pragma once

#include "dialogue/DialogEvents.h"

namespace merivo {

/// Tells the event service what the learner chose, and what would have been best.
class DialogNodeSelectionTracking {
public:
    static void SetActive(bool isActive);
    /// Where the analytics settings ask for it.
    static void AutoInit();
};

}
