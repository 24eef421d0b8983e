#pragma once

#include "engine/drawing/Texture.h"

namespace merivo {

/// The arrow that shows where the mouse is.
class Cursor {
public:
    /// Held in place and unseen; the mouse still tells how it moves.
    static bool IsLocked();
    static void SetLocked(bool value);
    static bool IsVisible();
    static void SetVisible(bool value);
    /// None brings the system's own arrow back. The hot spot counts from the upper left corner.
    static void SetImage(const Ref<Texture>& image, Vector2 hotSpot = {});
};

}
