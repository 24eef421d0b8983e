#pragma once

#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo::portrait {

/// Turns an event with a truth value into one of two events.
class BoolEventSplitter final : public Component {
    TYPE(BoolEventSplitter, Component)
    static void Describe(TypeBuilder<BoolEventSplitter>& type);

public:
    void ReceiveValue(bool value) { (value ? onTrue : onFalse).Invoke(); }
    IEngineEvent<>& OnTrue() { return onTrue; }
    IEngineEvent<>& OnFalse() { return onFalse; }

private:
    Event<> onTrue, onFalse;
};

}
