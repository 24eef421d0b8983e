/*
 * Sizes and places marked rectangles in two passes, one for each axis. A mark climbs to the
 * topmost rectangle, which goes into a queue that Update works off. For each axis, Measure starts
 * with the children and stores in `wanted` what the components ask for; then Arrange goes down
 * from the top and lets them set sizes and places. Components take part through the list in their
 * rectangle's LayoutState, which they join when enabled.
 */
#include "engine/ui/Layout.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/ui/LayoutComponent.h"

namespace merivo {

namespace {

struct State {
    std::vector<Ref<UiRect>> stale, running; ///< the topmost rectangles
};
PerRun<State> state;

UiRect* Above(const UiRect& rect) {
    auto* parent = rect.Host().Parent();
    return parent ? parent->Rect() : nullptr;
}

template <class Visitor>
void ForChildren(const UiRect& rect, Visitor visit) {
    auto& children = rect.Host().Children();
    for (size_t i = 0; i < children.size(); i++)
        if (UiRect* child = children[i]->Rect(); child && children[i]->IsActive()) visit(*child);
}

/// The answer that counts among those of several components.
struct Answer {
    float size = -1;
    int priority = std::numeric_limits<int>::min();

    // A negative value is no answer. A higher priority replaces a lower one, and between equals
    // the larger counts: after 50 at priority 0 and 30 at 1 the size is 30, and 40 at 1 then makes
    // it 40.
    void Add(float value, int by) {
        if (value < 0 || by < priority) return;
        size = by > priority ? value : std::max(size, value);
        priority = by;
    }
};

}

void LayoutComponent::Describe(TypeBuilder<LayoutComponent>& type) {
    type.Needs<UiRect>().Implements<ILayoutElement>();
}

void LayoutComponent::Enabled() {
    Rect().layout.components.push_back(this);
    MarkForRebuild();
}

void LayoutComponent::Disabled() {
    // The list holds plain pointers that Arrange calls through, so a component has to leave it
    // when it is switched off.
    std::erase(Rect().layout.components, this);
    MarkForRebuild();
}

void Layout::MarkForRebuild(UiRect& rect) {
    if (!rect.Host().IsActiveInHierarchy() || !rect.Host().GetScene()) return;
    UiRect* top = &rect;
    for (UiRect* above = top; above; above = Above(*above)) {
        above->layout.isStale = true;
        top = above;
    }
    if (!std::exchange(top->layout.isQueued, true)) state->stale.push_back(top);
}

template <class Prepare>
LayoutSize Layout::Ask(const UiRect& rect, Axis axis, Prepare prepare) {
    Answer min, preferred, flexible;
    auto& components = rect.Host().Components();
    for (size_t i = 0; i < components.size(); i++) {
        Component* component = components[i].Get();
        auto* element = component->IsActiveAndEnabled() ? As<ILayoutElement>(component) : nullptr;
        if (!element) continue;
        Console::Guard(component, [&] {
            prepare(*element);
            int priority = element->LayoutPriority();
            float least = element->MinSize(axis), most = element->PreferredSize(axis);
            // A component that gives only a preferred size isn't squeezed below it, as it counts
            // for the smallest too.
            min.Add(least < 0 ? most : least, priority);
            preferred.Add(most, priority);
            flexible.Add(element->FlexibleSize(axis), priority);
        });
    }
    return {min.size, std::max(min.size, preferred.size), flexible.size};
}

float Layout::MinSize(const UiRect& rect, Axis axis) {
    return std::max(0.0f, Ask(rect, axis, [](ILayoutElement&) {}).min);
}

float Layout::PreferredSize(const UiRect& rect, Axis axis) {
    return std::max(0.0f, Ask(rect, axis, [](ILayoutElement&) {}).preferred);
}

void Layout::Measure(UiRect& rect, Axis axis) {
    ForChildren(rect, [&](UiRect& child) {
        if (child.layout.isStale) Measure(child, axis);
    });
    LayoutState& layout = rect.layout;
    // A size other than the one last arranged for was set from elsewhere and becomes the own size.
    // If 120 is stretched to 200, Arrange notes 200, so the next pass finds no difference and 120
    // is kept.
    if (layout.arranged[axis] != rect.Size()[axis]) layout.ownSize[axis] = rect.Size()[axis];
    layout.followsParent = false;
    layout.wanted[axis] = Ask(rect, axis, [&](ILayoutElement& element) {
        element.CalculateSize(axis);
        layout.followsParent |= element.FollowsParent();
    });
}

void Layout::Arrange(UiRect& rect, Axis axis) {
    LayoutState& layout = rect.layout;
    // Fit runs for all components before children are placed, since their places depend on the
    // size it leaves.
    for (auto act : {&LayoutComponent::Fit, &LayoutComponent::ArrangeChildren})
        for (size_t i = 0; i < layout.components.size(); i++) { // some may leave meanwhile
            LayoutComponent* component = layout.components[i];
            Console::Guard(component, [&] { (component->*act)(axis); });
        }
    bool isResized = layout.arranged[axis] != rect.Size()[axis];
    layout.arranged[axis] = rect.Size()[axis];
    // Heights may follow from widths, so whoever was here for those gets another visit.
    layout.isStale = axis == Axis::Horizontal;
    ForChildren(rect, [&](UiRect& child) {
        if (child.layout.isStale || child.layout.arranged[axis] != child.Size()[axis]) Arrange(child, axis);
        if (isResized && child.layout.followsParent) MarkForRebuild(child);
    });
}

void Layout::Run(UiRect& rect) {
    for (Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        Measure(rect, axis);
        Arrange(rect, axis);
    }
}

void Layout::RebuildNow(UiRect& rect) {
    UiRect::FindResized();
    MarkForRebuild(rect);
    if (rect.layout.isStale) Run(rect);
}

void Layout::Update() {
    // Who hears of a new size may change others; what goes on for ever waits for the next frame.
    constexpr int rounds = 10;
    for (int round = 1; round <= rounds; round++) {
        UiRect::FindResized();
        bool isSettled = state->stale.empty();
        std::swap(state->stale, state->running);
        for (auto& rect : state->running) {
            // Cleared before the run, so that a mark made during it queues the rectangle again for
            // the next round.
            rect->layout.isQueued = false;
            if (rect && rect->Host().IsActiveInHierarchy() && !Above(*rect)) Run(*rect);
        }
        state->running.clear();
        // TellChanges waits for a round that began with nothing queued, or for the last one. When
        // it returns true before that, another round takes up new marks.
        if ((isSettled || round == rounds) && !UiRect::TellChanges()) return;
    }
}

}
