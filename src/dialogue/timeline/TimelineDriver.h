#pragma once

#include "dialogue/timeline/Timeline.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Plays the cues of one line at a time, also beyond the line's end, until the next one has cues.
class TimelineDriver final : public Component {
    TYPE(TimelineDriver, Component)
    static void Describe(TypeBuilder<TimelineDriver>& type);

public:
    void StartTimeline(const Ref<Timeline>& timeline, const Ref<DialogContext>& dialogContext);
    /// The cues have had it for the dialogue alone.
    static void GiveViewBack();

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    Ref<Timeline> current;
};

}
