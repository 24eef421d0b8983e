#pragma once

#include "engine/events/Event.h"
#include "engine/input/PointerHandlers.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Hands clicks on to authored listeners, with all that is known of the pointer. What needs no more than the fact takes
/// a `Button`.
class ClickRelay final : public Component, public IPointerClick {
    TYPE(ClickRelay, Component)
    static void Describe(TypeBuilder<ClickRelay>& type) { type.Field("clicked", &ClickRelay::clicked); }

public:
    Event<Ref<PointerData>>& Clicked() { return clicked; }

    void OnPointerClick(PointerData& data) override { clicked.Invoke(&data); }

private:
    Event<Ref<PointerData>> clicked;
};

}
