/*
 * Passes rays, steps and the places in between on to the one PhysicsWorld, and turns layer names
 * into masks.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/resources/Resources.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

/// "Config/Layers": `{"names": ["Default", "Water"]}` names layer 0 and 1.
class LayerNames : public Object {
    TYPE(LayerNames, Object)
    static void Describe(TypeBuilder<LayerNames>& type) { type.Field("names", &LayerNames::names); }

public:
    std::vector<std::string> names;
};

}

LayerMask LayerMask::Named(std::string_view name) {
    auto layers = Resources::Load<LayerNames>("Config/Layers");
    // Starts from no bits, as a plain LayerMask holds all. Layers that share a name all join in: 1
    // and 3 give 0b1010.
    LayerMask mask{0};
    for (size_t i = 0; layers && i < layers->names.size(); i++)
        if (layers->names[i] == name) mask = mask | Of(static_cast<int>(i));
    return mask;
}

std::optional<PhysicsHit> Physics::RayCast(const Ray& ray, float length, LayerMask layers) {
    return PhysicsWorld::Get().RayCast(ray, length, layers);
}

bool Physics::CanSee(Vector3 eyes, Vector3 point, const SceneObject& object) {
    const Vector3 sight = point - eyes;
    // The ray ends at the point, so nothing behind it counts.
    auto hit = RayCast({eyes, sight.Normalized()}, sight.Length());
    return !hit || hit->object->IsBelow(object);
}

void Physics::Step() { PhysicsWorld::Get().Step(); }

void Physics::Show(double sinceLastStep) {
    // Half a step since the last one gives 0.5; a longer wait stays at 1.
    PhysicsWorld::Get().Show(Clamp01(static_cast<float>(sinceLastStep / Clock::FixedStep)));
}

}
