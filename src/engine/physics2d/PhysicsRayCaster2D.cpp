/*
 * Tests a pointer position against the enabled shapes of the world, in each shape's own
 * coordinates, and reports those it lies in.
 */
#include "engine/physics2d/PhysicsRayCaster2D.h"

#include "engine/drawing/Camera.h"
#include "engine/physics2d/World2D.h"
#include "engine/ui/Canvas.h"

namespace merivo {

void PhysicsRayCaster2D::Cast(Vector2 point, const Ref<Camera>& camera, std::vector<RayHit>& hits) {
    for (auto& shape : World2D::Get().Shapes()) {
        const UiRect* rect = shape->Host().Rect();
        auto canvas = shape->Host().FindAbove<Canvas>();
        if (!rect || !canvas) continue;
        auto* view = canvas->ViewCamera().Get();
        auto place = rect->ScreenToLocal(point, view);
        // A canvas without a view camera accepts any camera, and its hits get distance 0.
        if (!place || (view && view != camera)) continue;
        // At reach 50, a point 25 from the middle gives 0.5; the edge is 1.
        Vector2 share = (*place - rect->Rect().Center()) / shape->Reach();
        bool isInside =
            shape->IsRound() ? share.SquaredLength() <= 1 : std::abs(share.x) <= 1 && std::abs(share.y) <= 1;
        Vector3 met = shape->Host().ToWorld(*place);
        if (isInside) hits.push_back({&shape->Host(), camera, view ? Distance(view->Host().Position(), met) : 0, met});
    }
}

}
