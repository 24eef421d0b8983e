/*
 * Copies the size of the host's rectangle to the 2D box on the same object: at creation, at every
 * update or on a direct call, depending on two flags.
 */
#include "minigames/portrait/templates/DynamicBoxCollider.h"

#include "engine/physics2d/Shape2D.h"
#include "engine/ui/UiRect.h"

namespace merivo::portrait {

void DynamicBoxCollider::Describe(TypeBuilder<DynamicBoxCollider>& type) {
    type.Needs<UiRect, BoxShape2D>()
        .Field("onAwake", &DynamicBoxCollider::onAwake)
        .Field("onUpdate", &DynamicBoxCollider::onUpdate)
        .Method("DoSizing", &DynamicBoxCollider::DoSizing)
        .Method("RunOnce", &DynamicBoxCollider::RunOnce);
}

// Only the size is written; where the box lies is not touched here.
void DynamicBoxCollider::DoSizing() { GetComponent<BoxShape2D>()->SetSize(Host().Rect()->Size()); }

void DynamicBoxCollider::Created() {
    if (onAwake) DoSizing();
}

void DynamicBoxCollider::Update() {
    if (onUpdate) DoSizing();
}

}
