/*
 * Builds selectors and random picks from the elements of a container. All of them go through
 * `SelectableElements`, which filters by kind, by mark and by an optional predicate, and which
 * throws rather than return an empty list.
 */
#pragma once

#include "foundation/extensions/CyclicalSelector.h"
#include "foundation/extensions/Sequences.h"
#include "minigames/framework/content/MinigameContainer.h"

namespace merivo {

/// Selectors over the elements of a container, or over those of one kind. These throw when there is nothing to select.
class MinigameContainerExtensions {
public:
    /// Whether the selectors hand it out.
    static bool IsSelectable(const MinigameElementBase& element) { return !element.IsMarked("NonSelectable"); }

    // The predicate is applied once, while the list is made. Later changes to an element don't
    // alter what the selector holds.
    template <class T = MinigameElementBase>
    static Ref<RandomCyclicalSelector<Ref<T>>> CreateRandomSelector(const MinigameContainer& container,
                                                                    std::function<bool(const T&)> predicate = {}) {
        return New<RandomCyclicalSelector<Ref<T>>>(SelectableElements<T>(container, predicate));
    }
    // Keeps the order of the container; its `randomize` isn't looked at here.
    template <class T = MinigameElementBase>
    static Ref<SequencialCyclicalSelector<Ref<T>>> CreateSequencialSelector(const MinigameContainer& container) {
        return New<SequencialCyclicalSelector<Ref<T>>>(SelectableElements<T>(container));
    }
    // Filters anew at each call and remembers nothing, so the same element may come twice in a
    // row.
    template <class T = MinigameElementBase>
    static Ref<T> GetRandomSelectableElement(const MinigameContainer& container) {
        return RandomElement(SelectableElements<T>(container));
    }

private:
    template <class T>
    static std::vector<Ref<T>> SelectableElements(const MinigameContainer& container,
                                                  const std::function<bool(const T&)>& predicate = {}) {
        std::vector<Ref<T>> found;
        // The cast comes first, since the mark and the predicate are read through its result. It
        // also drops elements of another kind.
        for (auto& element : container.elements)
            if (auto match = As<T>(element); match && IsSelectable(*match) && (!predicate || predicate(*match)))
                found.push_back(match);
        // The message tells the two cases apart: with a predicate it ends in "s that match the
        // predicate", otherwise just in "s".
        if (found.empty())
            throw ArgumentOutOfRangeException("container", "Container " + container.uniqueName + " has no selectable " +
                                                               TypeOf<T>().Name() +
                                                               (predicate ? "s that match the predicate" : "s"));
        return found;
    }
};

}
