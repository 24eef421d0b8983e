/*
 * Turns pointer and drag events into the start and end of a hover effect. If a provider beside the
 * component was found, its events count and the engine's own are ignored, so nothing arrives
 * twice. Both ways lead through Enter and Exit, which keep track of whether the pointer is inside
 * and hold the effect back during a drag. An end that was held back follows when the drag is over.
 */
#include "world/pointer/PointerHoverBehaviour.h"

#include "engine/log/Console.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsRayCaster.h"
#include "engine/physics2d/PhysicsRayCaster2D.h"
#include "engine/physics2d/Shape2D.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"

namespace merivo {

void PointerHoverBase::Created() {
    CheckRequirements();
    OnAwake();
}

template <class T>
void PointerHoverBase::CheckRayCaster() const {
    if (!Scenes::FindActive<T>())
        Console::Warning("A " + TypeOf<T>().Name() +
                             " was not found. One must be attached to a camera for this interaction effect to "
                             "function.",
                         &SharedPart());
}

// Only logs what is missing; the effect stays enabled. Below a canvas no collider is needed, and a
// Collider is looked for before a Shape2D.
void PointerHoverBase::CheckRequirements() const {
    if (Host().FindAbove<Canvas>(Inactive::Include)) return;
    if (Host().FindBelow<Collider>(Inactive::Include)) return CheckRayCaster<PhysicsRayCaster>();
    if (Host().FindBelow<Shape2D>(Inactive::Include)) return CheckRayCaster<PhysicsRayCaster2D>();
    Console::Error("A collider is needed on this object or its children to receive pointer events", &SharedPart());
}

void PointerHoverBase::OnAwake() {
    auto provider = GetComponent<IPointerEnterExitEventProvider>();
    if (!provider) return;
    hasProvider = true;
    provider->OnPointerEnter().Subscribe(Bind<&PointerHoverBase::Enter>(this));
    provider->OnPointerExit().Subscribe(Bind<&PointerHoverBase::Exit>(this));
}

void PointerHoverBase::OnPointerEnter(PointerData& data) {
    if (!hasProvider) Enter(&data);
}

void PointerHoverBase::OnPointerExit(PointerData& data) {
    if (!hasProvider) Exit(&data);
}

void PointerHoverBase::Enter(const Ref<PointerData>& data) {
    if (!IsEnabled() || !HasTarget()) return;
    isPointerInside = true;
    if (!isDragging) OnHoverStart(data);
}

void PointerHoverBase::Exit(const Ref<PointerData>& data) {
    if (!IsEnabled() || !HasTarget()) return;
    isPointerInside = false;
    // Both positions have to be up to date before OnHoverEnd, where HoverScaleObject compares
    // them.
    previousPointerExitPosition = currentPointerExitPosition;
    if (data) currentPointerExitPosition = Vector3(data->position);
    if (!isDragging) OnHoverEnd(data);
}

void PointerHoverBase::OnEndDrag(PointerData& data) {
    isDragging = false;
    if (!isPointerInside) OnHoverEnd(&data);
}

void PointerHoverBase::Disabled() {
    isDragging = false;
    // Only a pointer that was inside brings an end here, and the data is none because no pointer
    // caused it.
    if (std::exchange(isPointerInside, false)) OnHoverEnd({});
}

}
