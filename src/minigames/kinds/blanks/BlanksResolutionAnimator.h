#pragma once

#include "engine/promises/Promise.h"

namespace merivo {
class Component;
}

namespace merivo::portrait {

class BlanksPlaceholder;
class BlanksTextButton;

/// Shows how a statement should have been filled: right words stay, the others fly to where they belong. Each blank is
/// scored on the way.
class BlanksResolutionAnimator {
public:
    /// Tells in the end whether every blank held its word. Without its owner it stops.
    static Promise<bool> ResolvePlaceholdersPromise(const std::vector<Ref<BlanksTextButton>>& buttons,
                                                    const std::vector<Ref<BlanksPlaceholder>>& indexedPlaceholders,
                                                    float placeholderResolveInterval, const Ref<Component>& owner);
};

}
