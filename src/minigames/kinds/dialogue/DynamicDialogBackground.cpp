/*
 * Fits a wall behind a dialogue to the camera's view by trial: it shrinks the wall to almost
 * nothing, then enlarges it step by step until rays through points at the view's edges hit it.
 * Started sets this off through FindScale, and Grow does the work for both scalers, with IsHit as
 * its test. Show is separate and static: it crops a picture to 9:16 before putting it on the wall.
 */
#include "minigames/kinds/dialogue/DynamicDialogBackground.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Texture.h"
#include "engine/log/Console.h"
#include "engine/physics/Physics.h"
#include "engine/solid/MeshRenderer.h"
#include "ui/components/AspectRatioPreserver.h"

namespace merivo::portrait {

void DynamicDialogBackground::Describe(TypeBuilder<DynamicDialogBackground>& type) {
    type.Field("Scaler", &DynamicDialogBackground::scaler)
        .Field("Camera", &DynamicDialogBackground::camera)
        .Field("Background", &DynamicDialogBackground::background)
        .Field("Precision", &DynamicDialogBackground::precision)
        .Field("Itterations", &DynamicDialogBackground::iterations)
        .Field("_left", &DynamicDialogBackground::left)
        .Field("_right", &DynamicDialogBackground::right)
        .Field("_bot", &DynamicDialogBackground::bottom)
        .Field("_top", &DynamicDialogBackground::top);
}

void DynamicDialogBackground::Show(const Ref<Texture>& picture, MeshRenderer& wall) {
    // The difference is measured in shares of the height, so a picture 1600 high passes uncropped
    // with a width from about 884 to 916.
    constexpr float wanted = 9.0f / 16, alike = 0.01f;
    const int width = picture->Width(), height = picture->Height();
    Ref<Texture> part;
    if (std::abs(static_cast<float>(width) - static_cast<float>(height) * wanted) >
        alike * static_cast<float>(height)) {
        // One of the two sides keeps its full size. 1000 x 1000 becomes 562 x 1000 starting at x
        // 219, and 1080 x 2400 becomes 1080 x 1920 starting at y 240.
        const int narrow = std::min(width, static_cast<int>(static_cast<float>(height) * wanted)),
                  low = std::min(height, static_cast<int>(static_cast<float>(width) / wanted));
        part = AspectRatioPreserver::CropTexture(*picture, {(width - narrow) / 2, (height - low) / 2, narrow, low});
    }
    wall.Materials().at(0)->SetMainTexture(part ? part : picture);
}

void DynamicDialogBackground::FindScale() {
    if (!camera || !background) return Console::Log("Needs to supply a camera");
    // Grow multiplies the size that is there, so the search has to start from a tiny wall.
    background->SetLocalScale({Thickness, Thickness, Thickness});
    scaler == Scalers::PerAxis ? PerAxisScale() : UniformScale();
}

void DynamicDialogBackground::PerAxisScale() {
    Grow({1, 0}, {right, left});
    Grow({0, 1}, {top, bottom});
    Console::Log(Value(background->LocalScale()).ToText());
}

void DynamicDialogBackground::Grow(Vector2 axes, const std::vector<Vector3>& points) {
    // With the default values the size can reach about 0.01 * 1.1^100, or 138, before the search
    // gives up and leaves it there.
    for (int step = 0; static_cast<float>(step) < iterations; step++) {
        Vector3 scale = background->LocalScale();
        if (axes.x > 0) scale.x *= precision;
        if (axes.y > 0) scale.y *= precision;
        scale.z = Thickness;
        background->SetLocalScale(scale);
        if (std::ranges::all_of(points, [this](Vector3 point) { return IsHit(camera->ViewportRay(point.Flat())); }))
            return;
    }
}

bool DynamicDialogBackground::IsHit(const Ray& ray) const {
    // Another object in front of the wall counts as a miss, and would keep Grow going to its last
    // step.
    auto hit = Physics::RayCast(ray);
    return hit && hit->object == background;
}

}
