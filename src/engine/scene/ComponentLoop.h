#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Calls the start and update hooks, by execution order, then in the order in which the components were enabled.
/// A component that doesn't override a hook costs nothing: it leaves the list at its first turn.
class ComponentLoop {
public:
    enum Kind { Update, LateUpdate, FixedUpdate };

    static void Add(Component& component);
    static void RunStarts();
    static void Run(Kind kind);
};

}
