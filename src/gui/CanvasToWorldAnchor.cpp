/*
 * Carries a world position over to a canvas, in Update or LateUpdate as updateLoop says.
 * UpdateAnchoredPosition picks the fixed point or the followed object,
 * GetBoundCanvasOrScreenPosition turns it into pixels or into the space of the parent, and
 * SetPositionOnCanvas writes it in the way the canvas mode needs. ProjectionCamera has to be
 * called first, since the later steps read projectionCamera directly and WorldToScreenPosition
 * counts on it being there.
 */
#include "gui/CanvasToWorldAnchor.h"

#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Geometry.h"

namespace merivo {

void CanvasToWorldAnchor::Describe(TypeBuilder<CanvasToWorldAnchor>& type) {
    type.Needs<UiRect>()
        .Field("projectionCamera", &CanvasToWorldAnchor::projectionCamera)
        .Field("anchoringType", &CanvasToWorldAnchor::anchoringType)
        .Field("worldAnchor", &CanvasToWorldAnchor::worldAnchor)
        .Field("anchoredWorldPosition", &CanvasToWorldAnchor::anchoredWorldPosition)
        .Field("worldOffset", &CanvasToWorldAnchor::worldOffset)
        .Field("screenOffset", &CanvasToWorldAnchor::screenOffset)
        .Field("updateLoop", &CanvasToWorldAnchor::updateLoop)
        .Field("worldCanvasOriginOverride", &CanvasToWorldAnchor::worldCanvasOriginOverride);
}

void CanvasToWorldAnchor::Enabled() {
    auto* rect = Host().Rect();
    rect->layout.isIgnored = true;
    Layout::MarkForRebuild(*rect);
}

void CanvasToWorldAnchor::Update() {
    if (updateLoop == UpdateLoop::Update) UpdateAnchoredPosition();
}

void CanvasToWorldAnchor::LateUpdate() {
    if (updateLoop == UpdateLoop::LateUpdate) UpdateAnchoredPosition();
}

const Ref<Camera>& CanvasToWorldAnchor::ProjectionCamera() {
    // The main camera is looked up on first need and kept; while there is none, the next call
    // looks again.
    if (!projectionCamera) projectionCamera = Camera::Main();
    return projectionCamera;
}

void CanvasToWorldAnchor::AnchorToWorldPosition(Vector3 worldPosition) {
    // With the object dropped, UnanchorFromWorldPosition leaves the element where it is until
    // SetWorldAnchor names a new one.
    worldAnchor = nullptr;
    anchoringType = AnchorType::Position;
    anchoredWorldPosition = worldPosition;
}

Ref<Canvas> CanvasToWorldAnchor::GetCanvas() const { return Host().FindAbove<Canvas>(Inactive::Include); }
Ref<CanvasScaler> CanvasToWorldAnchor::GetCanvasScaler() const {
    return Host().FindAbove<CanvasScaler>(Inactive::Include);
}

void CanvasToWorldAnchor::UpdateAnchoredPosition() {
    auto canvas = GetCanvas();
    if (!canvas || !ProjectionCamera()) return;
    if (anchoringType == AnchorType::Position)
        return SetPositionOnCanvas(GetBoundCanvasOrScreenPosition(AnchoredWorldPosition(), *canvas), *canvas);
    if (anchoringType != AnchorType::Transform) ThrowUnknown("anchoringType", anchoringType);
    if (!worldAnchor) return;

    // From canvas units to pixels: an offset of 10 at a root scale of 1.5 becomes 15. The scale
    // along x serves for both directions.
    const Vector3 offset = Vector3(screenOffset) * canvas->Root().Host().LocalScale().x;
    auto anchorCanvas = worldAnchor->FindAbove<Canvas>(Inactive::Include);
    if (anchorCanvas && anchorCanvas->Mode() == CanvasMode::Overlay) { // it is on the screen already
        // The position is in pixels here, so neither the camera nor worldOffset has a part in it.
        const Vector3 place = worldAnchor->Position() + offset;
        if (Host().Position() != place) Host().SetPosition(place);
        return;
    }
    SetPositionOnCanvas(GetBoundCanvasOrScreenPosition(TargetWorldPosition(), *canvas) + offset, *canvas);
}

Vector3 CanvasToWorldAnchor::GetBoundCanvasOrScreenPosition(Vector3 target, const Canvas& canvas) const {
    return canvas.Mode() == CanvasMode::World ? WorldToWorldSpaceCanvasPosition(target) : WorldToScreenPosition(target);
}

namespace {

/// Where the way straight ahead from a point meets one side of the view.
struct SurfacePoint {
    Vector3 point;
    float way = 0;
};

SurfacePoint FindSurfacePoint(Vector3 from, Vector3 forward, const Plane& side) {
    const float approach = Dot(side.normal, forward);
    // A signed distance of -3 and an approach of 0.5 meet the side after 6. Running along the
    // side, with an approach of 0, counts as not meeting it, and so does a meeting behind the
    // point.
    const float way = approach != 0 ? -side.DistanceTo(from) / approach : 0;
    return way > 0 ? SurfacePoint{from + forward * way, way} : SurfacePoint{};
}

}

Vector3 CanvasToWorldAnchor::WorldToScreenPosition(Vector3 target) const {
    auto& eye = projectionCamera->Host();
    // Without a local position the zero vector stands in, and the test for z > 0 then treats the
    // target as out of view.
    const Vector3 local = eye.ToLocal(target).value_or(Vector3());
    const Vector3 seen = projectionCamera->WorldToViewport(target);
    const bool isVisible = local.z > 0 && seen.z >= 0 && seen.x >= 0 && seen.x <= 1 && seen.y >= 0 && seen.y <= 1;
    if (!isVisible) {
        enum FrustumIndex { Left, Right, Down, Up };
        // What is exactly behind is at no side; below is where one looks for it.
        if (local.Flat().Length() < 1e-3f) target = eye.ToWorld(local - Vector3(0, 0.01f, 0));
        // The order of FrustumIndex has to be that of the planes.
        const auto planes = projectionCamera->Planes();
        const Vector3 forward = eye.Forward();
        // For a point to the right and above, with ways of 6 to the right side and 4 to the upper
        // one, the point at 6 is taken.
        const auto side = FindSurfacePoint(target, forward, planes[local.x > 0 ? Right : Left]);
        const auto end = FindSurfacePoint(target, forward, planes[local.y > 0 ? Up : Down]);
        target = side.way < end.way ? end.point : side.point; // the later one is inside of both
    }
    return projectionCamera->WorldToScreen(target).Flat();
}

Vector3 CanvasToWorldAnchor::WorldToWorldSpaceCanvasPosition(Vector3 target) const {
    auto* parent = Host().Parent();
    if (!parent || !parent->Rect()) {
        Console::Warning("Parent is not a UiRect", &SharedPart());
        return {};
    }
    const SceneObject& origin = worldCanvasOriginOverride ? *worldCanvasOriginOverride : *parent;
    const Vector3 way = target - origin.Position(), normal = origin.Forward();
    const Vector3 from = parent->ToLocal(origin.Position()).value_or(Vector3());
    // Drops the part along the normal: with the origin at zero, a normal of (0, 0, 1) and a target
    // of (3, 2, 5), what goes into the space of the parent is (3, 2, 0).
    const Vector3 to = parent->ToLocal(origin.Position() + way - normal * Dot(way, normal)).value_or(Vector3()) - from;

    const merivo::Rect area = parent->Rect()->Rect();
    const Vector2 min = area.Min(), max = area.Max();
    if (to.x > min.x && to.x < max.x && to.y > min.y && to.y < max.y) return to;
    // From (0, 0) to (80, 20) in an area from -50 to 50 the line crosses the edge at (50, 12.5).
    // Without a crossing the zero point is used.
    const auto edges = Line{from.Flat(), to.Flat()}.GetIntersections(area);
    return edges.empty() ? Vector3() : Vector3(edges.front());
}

void CanvasToWorldAnchor::SetPositionOnCanvas(Vector3 position, const Canvas& canvas) {
    auto& rect = *Host().Rect();
    switch (canvas.Mode()) {
        case CanvasMode::World:
            return rect.SetAnchoredPosition(position);
        case CanvasMode::Camera: {
            auto* parent = Host().Parent();
            if (!parent || !parent->Rect()) return;
            // Pixels become a place in the parent; z is kept, as the screen says nothing about
            // depth. Without a place the element stays where it is.
            if (auto place = parent->Rect()->ScreenToLocal(position.Flat(), projectionCamera.Get()))
                rect.SetAnchoredPosition(Vector3(*place, rect.AnchoredPosition().z));
            return;
        }
        case CanvasMode::Overlay:
            if (Host().Position() != position) Host().SetPosition(position);
            return;
    }
    ThrowUnknown("mode", canvas.Mode());
}

}
