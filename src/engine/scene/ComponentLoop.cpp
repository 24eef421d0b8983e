/*
 * Keeps the lists of components that wait for their start hook or take part in one of three kinds
 * of updates. Add enters a component, RunStarts empties the start list, and Run takes in the newly
 * added entries of its kind before it calls the hooks. Entries of disabled or destroyed components
 * stay behind, are skipped as stale and get erased at the end of a Run. Run passes over components
 * that haven't started, so RunStarts has to come before it.
 */
#include "engine/scene/ComponentLoop.h"

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct Entry {
    Ref<Component> component;
    unsigned enabledAs;
    int order;
};

struct Lists {
    std::vector<Entry> updates[3], added[3], starts;
    unsigned lastNumber = 0;
};
PerRun<Lists> lists;

// Stable, so entries of equal order stay in the order of their enabling: 0, 5 and a new 0 become
// 0, 0, 5 with the new one second.
void SortByOrder(std::vector<Entry>& entries) {
    if (!std::ranges::is_sorted(entries, {}, &Entry::order)) std::ranges::stable_sort(entries, {}, &Entry::order);
}

}

void ComponentLoop::Add(Component& component) {
    // A new number makes entries from earlier enablings stale. A component enabled as 5, disabled
    // and enabled again as 8 has two entries for a while, but just the one with 8 matches, so it
    // isn't called twice.
    component.enabledAs = ++lists->lastNumber;
    Entry entry{&component, component.enabledAs, component.GetType().ExecutionOrder()};
    if (!component.wasStarted) lists->starts.push_back(entry);
    for (int kind = 0; kind < 3; kind++)
        if (component.wants[kind]) lists->added[kind].push_back(entry);
}

void ComponentLoop::RunStarts() {
    // A start hook may enable further components. They land in the emptied list and start in the
    // next turn of this loop, within the same call.
    while (!lists->starts.empty()) {
        auto starts = std::exchange(lists->starts, {});
        SortByOrder(starts);
        for (auto& [component, enabledAs, order] : starts)
            if (component->IsAlive() && component->enabledAs == enabledAs && component->wasEnabled &&
                !component->wasStarted) {
                // Set before the hook, so one that throws isn't called again.
                component->wasStarted = true;
                component->Guarded([&component = *component] { component.Started(); });
            }
    }
}

void ComponentLoop::Run(Kind kind) {
    auto& entries = lists->updates[kind];
    auto& added = lists->added[kind];
    if (!added.empty()) {
        entries.insert(entries.end(), std::make_move_iterator(added.begin()), std::make_move_iterator(added.end()));
        added.clear();
        SortByOrder(entries);
    }

    auto isCurrent = [kind](const Entry& entry) {
        auto& component = *entry.component;
        return component.IsAlive() && component.wasEnabled && component.enabledAs == entry.enabledAs &&
               component.wants[kind];
    };
    bool hasStale = false;
    // What a hook enables goes to `added`, so this list doesn't grow during the loop, and the
    // newcomer has its first turn in the next Run.
    for (size_t i = 0; i < entries.size(); i++) {
        if (!isCurrent(entries[i])) {
            hasStale = true;
            continue;
        }
        Component& component = *entries[i].component;
        // Not stale: the entry keeps its place until the component has started.
        if (!component.wasStarted) continue;
        component.Guarded([&] {
            switch (kind) {
                case Update:
                    return component.Update();
                case LateUpdate:
                    return component.LateUpdate();
                case FixedUpdate:
                    return component.FixedUpdate();
            }
        });
        // The base hook may just have cleared the wish, and then the entry can go at once.
        hasStale |= !component.wants[kind];
    }
    if (hasStale) std::erase_if(entries, [&](auto& entry) { return !isCurrent(entry); });
}

// Runs when a subclass has no such hook of its own. From then on Add leaves the component out of
// this kind, even when it is enabled again.
void Component::Update() { wants[ComponentLoop::Update] = false; }
void Component::LateUpdate() { wants[ComponentLoop::LateUpdate] = false; }
void Component::FixedUpdate() { wants[ComponentLoop::FixedUpdate] = false; }

}
