#pragma once

#include "engine/events/Action.h"
#include "engine/time/Routine.h"

namespace merivo::portrait {

class BlanksPlaceholder;
class BlanksTextButton;

/// Shows how a statement should have been filled: right words stay, the others fly to where they belong.
class BlanksResolutionAnimator {
public:
    static Routine ResolvePlaceholders(std::vector<Ref<BlanksTextButton>> words,
                                       std::vector<Ref<BlanksPlaceholder>> blanks, float interval, Action<> onResolved);
};

}
