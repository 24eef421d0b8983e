/*
 * Fits root canvases to the screen or to a camera's view, and touches the display list when modes,
 * order or cameras are set. A canvas enters the shared list when created; FitAll walks the active
 * ones in it, and Fit sets size, place and scale, asking an enabled CanvasScaler for the scale
 * factor first. Fit passes over canvases below another one, which read mode, scale and camera from
 * Root.
 */
#include "engine/ui/Canvas.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/ui/DisplayList.h"

namespace merivo {

void Canvas::Describe(TypeBuilder<Canvas>& type) {
    type.AtMostOnePerObject()
        .Needs<UiRect>()
        .Field("mode", &Canvas::mode)
        .Field("sortingOrder", &Canvas::sortingOrder)
        .Field("pixelPerfect", &Canvas::isPixelPerfect)
        .Field("camera", &Canvas::worldCamera)
        .Field("planeDistance", &Canvas::planeDistance)
        .Field("scaleFactor", &Canvas::scaleFactor)
        .Refers(&Canvas::resized)
        .Property("sortingOrder", &Canvas::SortingOrder, &Canvas::SetSortingOrder);
}

void Canvas::SetMode(CanvasMode value) {
    mode = value;
    DisplayList::Touch();
}

void Canvas::SetSortingOrder(int value) {
    if (std::exchange(sortingOrder, value) != value) DisplayList::Touch();
}

void Canvas::SetPixelPerfect(bool value) {
    if (std::exchange(isPixelPerfect, value) == value) return;
    // Moving to whole pixels shows only in newly built meshes, so those of all graphics below are
    // marked.
    for (auto& graphic : Host().FindAllBelow<Graphic>()) graphic->SetDirty(Dirty::Vertices);
}

void Canvas::SetWorldCamera(const Ref<Camera>& value) {
    worldCamera = value;
    DisplayList::Touch();
}

void Canvas::SetScaleFactor(float value) { scaleFactor = value; }

float Canvas::PixelsPerWorldUnit() const {
    const Canvas& root = Root();
    // Length of one canvas unit in the world. An overlay with scaleFactor 2 is also scaled by 2,
    // which gives 1; a width of zero gives 0 instead of a division by zero.
    float width = root.Host().WorldMatrix().Direction({1, 0, 0}).Length();
    return width > 0 ? root.scaleFactor / width : 0;
}

Ref<Camera> Canvas::ViewCamera() const {
    const Canvas& root = Root();
    if (root.mode == CanvasMode::Overlay) return {};
    // In Camera mode a missing camera is returned as none; only a World canvas falls back to the
    // main one.
    if (root.worldCamera || root.mode == CanvasMode::Camera) return root.worldCamera;
    return Camera::Main();
}

const Canvas& Canvas::Root() const {
    const Canvas* root = this;
    // Goes on to the top instead of stopping at the first canvas found, so the highest one wins.
    for (auto* object = Host().Parent(); object; object = object->Parent())
        if (auto above = object->GetComponent<Canvas>()) root = above.Get();
    return *root;
}

bool Canvas::IsRoot() const { return &Root() == this; }

void Canvas::Created() {
    Host().Rect()->parts.canvas = this;
    DisplayList::Canvases().push_back(this);
    Fit();
}

void Canvas::Enabled() { DisplayList::Touch(); }

void Canvas::Disabled() { DisplayList::Touch(); }

void Canvas::Destroyed() {
    Host().Rect()->parts.canvas = nullptr;
    std::erase(DisplayList::Canvases(), this);
    DisplayList::Touch();
}

void Canvas::FitAll() {
    // Who hears of a new size may add and remove some.
    for (auto& canvas : std::vector(DisplayList::Canvases()))
        if (canvas && canvas->Host().IsActiveInHierarchy()) canvas->Fit();
}

void Canvas::Fit() {
    if (mode == CanvasMode::World || !IsRoot()) return;
    Vector2 screen = mode == CanvasMode::Camera && worldCamera ? worldCamera->PixelSize() : Screen::Size();
    // Must come before size and scale are worked out from scaleFactor. Without an enabled scaler
    // the last factor stays.
    if (auto scaler = GetComponent<CanvasScaler>(); scaler && scaler->IsEnabled())
        scaleFactor = scaler->ScaleFor(screen);

    Vector3 position = screen / 2;
    Quaternion rotation;
    float scale = scaleFactor;
    if (mode == CanvasMode::Camera && worldCamera) {
        auto& eye = worldCamera->Host();
        position = eye.Position() + eye.Forward() * planeDistance;
        rotation = eye.Rotation();
        // Height of the view at planeDistance: 60 degrees at distance 100 show about 115.5 units,
        // so with 1080 pixels one pixel measures about 0.107.
        float height = worldCamera->IsOrthographic()
                           ? worldCamera->OrthographicSize() * 2
                           : 2 * planeDistance * std::tan(ToRadians(worldCamera->FieldOfView()) / 2);
        scale *= height / screen.y;
    }
    auto& host = Host();
    host.Rect()->SetPivot({0.5f, 0.5f});
    // 1920 x 1080 pixels at factor 2 make 960 x 540 units. The comparison must precede
    // SetSizeDelta, or the difference would be gone.
    const Vector2 size = screen / scaleFactor;
    const bool isResized = host.Rect()->SizeDelta() != size;
    host.Rect()->SetSizeDelta(size);
    // Deviations up to a thousandth of a canvas unit are left alone, so a canvas already in place
    // isn't moved again.
    if (Distance(host.Position(), position) > 1e-3f * scale) host.SetPosition(position);
    if (AngleBetween(host.Rotation(), rotation) > 1e-2f) host.SetRotation(rotation);
    if (host.LocalScale() != Vector3(scale, scale, scale)) host.SetLocalScale({scale, scale, scale});
    // Comes last, so that listeners find size, place and scale already set.
    if (isResized) Console::Guard(this, [this] { resized.Invoke(); });
}

void CanvasScaler::Describe(TypeBuilder<CanvasScaler>& type) {
    type.AtMostOnePerObject()
        .Needs<Canvas>()
        .Field("referenceSize", &CanvasScaler::referenceSize)
        .Field("leastSize", &CanvasScaler::leastSize)
        .Field("largestUnit", &CanvasScaler::largestUnit)
        .Field("match", &CanvasScaler::match);
}

float CanvasScaler::ScaleFor(Vector2 screen) const {
    float scale = Screen::Density();
    // Half way between two scales lies their geometric mean: twice as wide and half as high cancel each other out.
    if (referenceSize.x > 0 && referenceSize.y > 0)
        scale = std::pow(screen.x / referenceSize.x, 1 - match) * std::pow(screen.y / referenceSize.y, match);
    // The limits only ever lower the scale. With density 1 and largestUnit 1, a factor of 2 drops
    // to 1, and a screen 3840 wide shows 3840 units instead of 1920.
    if (largestUnit > 0) scale = std::min(scale, largestUnit * Screen::Density());
    if (leastSize.x > 0) scale = std::min(scale, screen.x / leastSize.x);
    if (leastSize.y > 0) scale = std::min(scale, screen.y / leastSize.y);
    return scale;
}

}
