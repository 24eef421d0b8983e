#pragma once

#include "dialogue/timeline/TimelineEvents.h"
#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Something in the scene that happens when a line of a dialogue calls it by name: a jar falls as somebody speaks of
/// it.
class TimelineCallback final : public Component {
    TYPE(TimelineCallback, Component)
    static void Describe(TypeBuilder<TimelineCallback>& type);

protected:
    void Created() override;

private:
    void HandleCallback(const TimelineItemCallbackEvent& message);

    std::string method;
    Event<> called;
};

}
