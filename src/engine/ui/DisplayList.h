#pragma once

#include <vector>

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace merivo {

/// What is shown below a mask shows only inside its shape, and inside those of the masks above.
struct DisplayMask {
    Ref<Graphic> shape;
    Vector2 shift;
    int outer = -1; ///< the next mask above, or -1
};

/// A graphic at its place in the order of drawing.
struct DisplayItem {
    Ref<Graphic> graphic;
    Ref<Canvas> canvas; ///< the root one
    float alpha = 1;    ///< what the groups above make of it
    int mask = -1;      ///< the innermost mask, or -1
    Vector2 shift;      ///< the part of a pixel that brings what it moves with to a whole one
};

/// Everything that the canvases show, from the back to the front.
class DisplayList {
public:
    // Brought up to date when something has changed since the last call.
    static const std::vector<DisplayItem>& Items();
    static const std::vector<DisplayMask>& Masks();

    /// The graphics that take rays at a point of the screen, the topmost first.
    static void FindAt(Vector2 point, std::vector<Ref<Graphic>>& hits);
    /// The first of them, or none.
    static Ref<Graphic> FindTopmost(Vector2 point);

    /// Something has changed about what is shown where: an order, a place, an alpha.
    static void Touch();
    /// Something looks different, at the same place: a mesh, a tint, a picture.
    static void TouchLooks();
    /// Counts the changes of both kinds.
    static unsigned Version();
    /// Counts how often the items were listed anew.
    static unsigned ListVersion();

    /// The engine's call: builds the meshes that are no longer right.
    static void BuildMeshes();

private:
    friend class Canvas;
    friend class Graphic;
    struct State;
    static State& Get();
    template <class Found>
    static void Search(Vector2 point, Found found);
    static Rect BoxOf(const DisplayItem& item);
    static void Queue(Graphic& graphic);
    /// All that were created, the disabled ones too.
    static std::vector<Ref<Canvas>>& Canvases();
};

}
