#pragma once

#include "engine/input/EventSystem.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// Tells taps on the screen's own elements from those on the scene behind them.
class GuiCollisionCheck {
public:
    static bool CheckForGuiCollision(Vector2 point) {
        auto events = EventSystem::Current();
        return events && std::ranges::any_of(events->RayCast(point), [](auto& hit) { return hit.object->Rect(); });
    }
};

}
