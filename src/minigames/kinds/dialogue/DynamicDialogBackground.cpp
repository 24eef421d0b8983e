#include "minigames/kinds/dialogue/DynamicDialogBackground.h"

#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/physics/Physics.h"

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

void DynamicDialogBackground::FindScale() {
    if (!camera || !background) return Console::Log("Needs to supply a camera");
    background->SetLocalScale({Thickness, Thickness, Thickness});
    scaler == Scalers::PerAxis ? PerAxisScale() : UniformScale();
}

void DynamicDialogBackground::PerAxisScale() {
    Grow({1, 0}, {right, left});
    Grow({0, 1}, {top, bottom});
    Console::Log(Value(background->LocalScale()).ToText());
}

void DynamicDialogBackground::Grow(Vector2 axes, const std::vector<Vector3>& points) {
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
    auto hit = Physics::RayCast(ray);
    return hit && hit->object == background;
}

}
