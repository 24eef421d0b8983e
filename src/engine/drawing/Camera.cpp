/*
 * Keeps the list of enabled cameras, and converts between the world, the view and the pixels of a
 * camera's target. Components enter and leave the list as they are enabled and disabled; `Main`
 * and `All` read it. Points go to the screen through `Projection`, which includes the view, and
 * come back as rays through `ViewportRay`, on which `Planes` builds too.
 */
#include "engine/drawing/Camera.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"

namespace merivo {

// `enabled` is in the order of enabling; `ordered` is what `All` sorts anew and hands out by
// reference.
static PerRun<std::vector<Ref<Camera>>> enabled, ordered;

void Camera::Describe(TypeBuilder<Camera>& type) {
    type.Field("target", &Camera::target)
        .Field("depth", &Camera::depth)
        .Field("fieldOfView", &Camera::fieldOfView)
        .Field("orthographic", &Camera::isOrthographic)
        .Field("orthographicSize", &Camera::orthographicSize)
        .Field("near", &Camera::near)
        .Field("far", &Camera::far)
        .Field("background", &Camera::background);
}

void Camera::Enabled() { enabled->push_back(this); }

void Camera::Disabled() { std::erase(*enabled, this); }

Ref<Camera> Camera::Main() {
    // With several of this tag, the one enabled first wins.
    for (auto& camera : *enabled)
        if (camera->Host().Tag() == "MainCamera") return camera;
    return {};
}

const std::vector<Ref<Camera>>& Camera::All() {
    *ordered = *enabled;
    // False sorts before true, so cameras with a target come first, then lower depths.
    // `upper_bound` puts a camera behind its equals, which thus keep the order in which they were
    // enabled.
    auto order = [](auto& camera) { return std::pair(!camera->target, camera->depth); };
    // They are few, and a frame should need no new memory.
    for (auto camera = ordered->begin(); camera != ordered->end(); ++camera)
        std::rotate(std::ranges::upper_bound(ordered->begin(), camera, order(*camera), {}, order), camera, camera + 1);
    return *ordered;
}

Vector2 Camera::PixelSize() const { return target ? target->Size() : Screen::Size(); }

Matrix Camera::View() const {
    // The object's scale is none of the camera's business, and a flat one couldn't be turned round.
    auto& host = Host();
    // The reverse of placing the camera: a point p becomes back * (p - position), so the position
    // is turned as well.
    Quaternion back = host.Rotation().Inverse();
    return Matrix::Placing(back * -host.Position(), back, {1, 1, 1});
}

Matrix Camera::Projection() const {
    Vector2 size = PixelSize();
    float aspect = size.x / size.y, height = orthographicSize;
    return (isOrthographic ? Matrix::Orthographic(-height * aspect, height * aspect, -height, height, near, far)
                           : Matrix::Perspective(fieldOfView, aspect, near, far)) *
           View();
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    // From -1 to 1 into 0 to 1: the middle, 0, becomes 0.5. The distance comes from the view, as
    // the projected depth isn't one.
    Vector3 projected = Projection().Project(point);
    return {(projected.x + 1) / 2, (projected.y + 1) / 2, View().Point(point).z};
}

Vector3 Camera::WorldToScreen(Vector3 point) const { return WorldToViewport(point) * Vector3(PixelSize(), 1); }

Ray Camera::ViewportRay(Vector2 point) const {
    Vector2 size = PixelSize(), place = point * 2 - Vector2{1, 1};
    // In a picture of 1920 × 1080 the upper right corner becomes (1.78, 1).
    place.x *= size.x / size.y;
    Quaternion rotation = Host().Rotation();
    if (isOrthographic)
        return {Host().Position() + rotation * Vector3(place * orthographicSize, near), rotation * Vector3{0, 0, 1}};
    // Before it is normalized, the direction goes 1 forward, so that times `near` it ends on the
    // near plane in the corners too.
    Vector3 direction = rotation * Vector3(place * std::tan(ToRadians(fieldOfView) / 2), 1);
    return {Host().Position() + direction * near, direction.Normalized()};
}

Ray Camera::ScreenRay(Vector2 point) const { return ViewportRay(point / PixelSize()); }

std::array<Plane, 6> Camera::Planes() const {
    Vector3 position = Host().Position(), forward = Host().Forward();
    std::array<Plane, 6> planes;
    // Each side passes through the rays of two corners.
    constexpr Vector2 corners[4][2] = {{{0, 0}, {0, 1}}, {{1, 1}, {1, 0}}, {{1, 0}, {0, 0}}, {{0, 1}, {1, 1}}};
    for (int i = 0; i < 4; i++) {
        Ray a = ViewportRay(corners[i][0]), b = ViewportRay(corners[i][1]);
        // The far point of `b` stands in for its direction: the rays of an orthographic camera are
        // parallel, and their cross product would be zero. Swapping the two corners would turn the
        // normal outwards.
        planes[i] = Plane::Through(a.origin, Cross(b.At(far) - a.origin, a.direction).Normalized());
    }
    planes[4] = Plane::Through(position + forward * near, forward);
    planes[5] = Plane::Through(position + forward * far, -forward);
    return planes;
}

Vector2 Camera::ToScreen(const Camera* camera, Vector3 point) {
    return camera ? camera->WorldToScreen(point).Flat() : point.Flat();
}

}
