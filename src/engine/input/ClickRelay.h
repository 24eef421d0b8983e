#pragma once

#include "engine/events/Event.h"
#include "engine/input/Handlers.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Hands clicks on to authored listeners, with all that is known of the pointer, and to another object, as a label does
/// with those for its switch. What needs no more than the fact takes a `Button`.
class ClickRelay final : public Component, public IPointerClick {
    TYPE(ClickRelay, Component)
    static void Describe(TypeBuilder<ClickRelay>& type) {
        type.Field("clicked", &ClickRelay::clicked).Field("target", &ClickRelay::target);
    }

public:
    Event<Ref<PointerData>>& Clicked() { return clicked; }

    void OnPointerClick(PointerData& data) override {
        clicked.Invoke(&data);
        if (target) Handlers::Tell(target, &IPointerClick::OnPointerClick, data);
    }

private:
    Event<Ref<PointerData>> clicked;
    Ref<SceneObject> target;
};

}
