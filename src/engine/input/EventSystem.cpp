/*
 * Keeps lists of the enabled event systems and ray casters, and finds what lies under a point of
 * the screen. Graphics go ahead of all that casters hit, whatever the distance. Step hands control
 * to an input module beside the newest system, and does nothing without one.
 */
#include "engine/input/EventSystem.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/input/InputModule.h"
#include "engine/log/Console.h"
#include "engine/ui/DisplayList.h"

namespace merivo {

namespace {

struct SystemsState {
    std::vector<Ref<EventSystem>> systems;
    std::vector<Ref<RayCaster>> casters;
};
PerRun<SystemsState> systemsState;

// Without a camera the distance is 0. Where the graphic yields no place in the world, the screen
// point stands in for it.
RayHit HitOf(const Graphic& graphic, Vector2 point) {
    auto camera = graphic.GetCanvas()->ViewCamera();
    Vector3 place = graphic.Rect().ScreenToWorld(point, camera.Get()).value_or(Vector3(point));
    return {&graphic.Host(), camera, camera ? Distance(camera->Host().Position(), place) : 0, place};
}

// Nearest first; hits at the same distance stay in the order in which they were added.
std::vector<RayHit> CastRays(Vector2 point) {
    std::vector<RayHit> hits;
    for (auto& caster : systemsState->casters)
        Console::Guard(caster, [&] { caster->Cast(point, caster->GetComponent<Camera>(), hits); });
    std::ranges::stable_sort(hits, {}, &RayHit::distance);
    return hits;
}

}

void EventSystem::Describe(TypeBuilder<EventSystem>& type) {
    type.AtMostOnePerObject().Field("dragThreshold", &EventSystem::dragThreshold);
}

// Enabling appends, so when the newest system is disabled, the one enabled before it takes over
// again.
Ref<EventSystem> EventSystem::Current() {
    return systemsState->systems.empty() ? nullptr : systemsState->systems.back();
}

float EventSystem::DragThreshold() const { return dragThreshold * Screen::Density(); }

bool EventSystem::HasWandered(const PointerData& press) {
    auto events = Current();
    return events && Distance(press.position, press.pressPosition) > events->DragThreshold();
}

std::vector<RayHit> EventSystem::RayCast(Vector2 point) const {
    std::vector<Ref<Graphic>> graphics;
    DisplayList::FindAt(point, graphics);
    std::vector<RayHit> hits;
    for (auto& graphic : graphics) hits.push_back(HitOf(*graphic, point));
    std::ranges::move(CastRays(point), std::back_inserter(hits));
    return hits;
}

RayHit EventSystem::FindTopmost(Vector2 point) const {
    if (auto graphic = DisplayList::FindTopmost(point)) return HitOf(*graphic, point);
    auto hits = CastRays(point);
    return hits.empty() ? RayHit() : hits.front();
}

void EventSystem::Step() {
    auto current = Current();
    if (!current) return;
    for (auto& component : current->Host().Components()) {
        auto* module = As<InputModule>(component.Get());
        if (!module || !module->IsActiveAndEnabled()) continue;
        Ref<InputModule> kept = module;
        Console::Guard(kept, [&] { module->Process(); });
        // Only the first active module runs. Leaving here also means that the component list,
        // which handlers may have changed, isn't walked any further.
        return;
    }
}

void EventSystem::Enabled() { systemsState->systems.push_back(this); }

void EventSystem::Disabled() { std::erase(systemsState->systems, this); }

void RayCaster::Describe(TypeBuilder<RayCaster>& type) { type.Needs<Camera>(); }

void RayCaster::Enabled() { systemsState->casters.push_back(this); }

void RayCaster::Disabled() { std::erase(systemsState->casters, this); }

}
