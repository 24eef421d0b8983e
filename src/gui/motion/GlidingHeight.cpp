/*
 * Reports a height that lags behind that of the column: CalculateSize turns a jump into an offset,
 * Rest lets it fade, PreferredSize adds it, and Update asks for new layouts until it is gone.
 * Update also leaves the height in lastSeen, which these components share, for a sheet that takes
 * over.
 */
#include "gui/motion/GlidingHeight.h"

#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"
#include "engine/ui/LineLayout.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

namespace {

struct Sheet {
    Ref<SceneObject> parent;
    float height = 0;
    int frame = -1;
};
PerRun<Sheet> lastSeen;

}

void GlidingHeight::Describe(TypeBuilder<GlidingHeight>& type) {
    type.Needs<ColumnLayout>()
        .Field("duration", &GlidingHeight::duration)
        .Field("leastJump", &GlidingHeight::leastJump);
}

float GlidingHeight::Rest() const {
    const float left = 1 - static_cast<float>(Clock::UnscaledTime() - startedAt) / duration;
    // It begins slowly: what goes for a moment, and is followed by something else, moves nothing.
    return left > 0 ? start * left * left * (3 - 2 * left) : 0;
}

void GlidingHeight::CalculateSize(Axis axis) {
    if (axis != Axis::Vertical) return;
    const float now = GetComponent<ColumnLayout>()->PreferredSize(axis),
                before = (whole ? whole : HeightBefore()).value_or(now);
    whole = now;
    if (std::abs(now - before) < leastJump) return;
    // Rest must be read before startedAt changes. From 200 to 300 gives -100, so the height starts
    // at 200; halfway it is 250, and a jump to 400 then gives 300 - 50 - 400 = -150, which is 250
    // again.
    start = before + Rest() - now;
    startedAt = Clock::UnscaledTime();
}

std::optional<float> GlidingHeight::HeightBefore() const {
    auto panel = GetComponent<ISupervisedPanel>();
    const bool comesAtOnce = panel && panel->State() == TransitionState::Shown;
    // The sheet before must have been seen in this frame or the last.
    const bool isSeen = lastSeen->parent == Host().Parent() && lastSeen->frame + 1 >= Clock::FrameCount();
    return comesAtOnce && isSeen ? std::optional(lastSeen->height) : std::nullopt;
}

float GlidingHeight::PreferredSize(Axis axis) const {
    return axis == Axis::Vertical ? std::max(0.0f, whole.value_or(0) + Rest()) : -1;
}

float GlidingHeight::MinSize(Axis axis) const {
    // The column's own minimum would otherwise keep a growing sheet from starting low.
    return axis == Axis::Vertical ? std::min(GetComponent<ColumnLayout>()->MinSize(axis), PreferredSize(axis)) : -1;
}

/// Where it comes again, nobody sees it grow.
void GlidingHeight::Disabled() {
    LayoutComponent::Disabled();
    whole.reset();
    start = 0;
}

void GlidingHeight::Update() {
    *lastSeen = {Host().Parent(), PreferredSize(Axis::Vertical), Clock::FrameCount()};
    if (start == 0) return;
    // A rebuild still follows, so that the last layout is one without an offset.
    if (Rest() == 0) start = 0;
    MarkForRebuild();
}

}
