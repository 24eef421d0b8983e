/*
 * A list that raises one event for each change made through its methods. Each method checks its
 * indices, changes the items and then invokes the event, so handlers already find the new state in
 * Items. The base without a type offers what can be done without knowing the items' type.
 */
#pragma once

#include <vector>

#include "engine/events/Event.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// A list that tells each single change of itself, with the items that came and went. `ObservableList<>` is what lists
/// of all types have in common.
template <class T = void>
class ObservableList;

template <>
class ObservableList<void> : public Shared {
    TYPE(ObservableList<void>, Shared)
public:
    virtual int Count() const = 0;
    virtual void RemoveAt(int index) = 0;
    virtual void Clear() = 0;
};

template <class T>
class ObservableList : public ObservableList<void> {
    TYPE(ObservableList, ObservableList<void>)
public:
    enum class Action { Add = 0, Remove = 1, Replace = 2, Move = 3, Reset = 4 };
    // An index of -1 and an empty vector mean that this side doesn't apply. A Reset carries
    // neither items nor indices, so handlers have to read the list anew.
    struct Change {
        Action action;
        std::vector<T> oldItems, newItems;
        int oldIndex = -1, newIndex = -1;
    };

    ObservableList() = default;
    explicit ObservableList(std::vector<T> items) : items(std::move(items)) {}

    const std::vector<T>& Items() const { return items; }
    int Count() const override { return static_cast<int>(items.size()); }
    // A negative index turns into a huge size_t, so at() throws for it as well. Returning by value
    // also suits bool, as std::vector<bool> has no real references to its items.
    T operator[](int index) const { return items.at(static_cast<size_t>(index)); }

    void Add(T item) { Insert(Count(), std::move(item)); }
    void Insert(int index, T item) {
        Check(index, Count());
        items.insert(items.begin() + index, item);
        changed.Invoke({Action::Add, {}, {item}, -1, index});
    }
    void RemoveAt(int index) override {
        T item = Take(index);
        changed.Invoke({Action::Remove, {item}, {}, index, -1});
    }
    void Replace(int index, T item) {
        Check(index, Count() - 1);
        T old = items[static_cast<size_t>(index)];
        items[static_cast<size_t>(index)] = item;
        changed.Invoke({Action::Replace, {old}, {item}, index, index});
    }
    void Move(int from, int to) {
        // Checked before Take, or a bad target would lose the item. The target counts in the list
        // without the item: moving 0 to 2 in A, B, C leaves B, C and then gives B, C, A.
        Check(to, Count() - 1);
        T item = Take(from);
        items.insert(items.begin() + to, item);
        changed.Invoke({Action::Move, {item}, {item}, from, to});
    }
    void Clear() override {
        items.clear();
        changed.Invoke({Action::Reset, {}, {}, -1, -1});
    }
    /// As one change, like clearing.
    void Assign(std::vector<T> all) {
        items = std::move(all);
        changed.Invoke({Action::Reset, {}, {}, -1, -1});
    }

    Event<Change>& Changed() { return changed; }

private:
    static void Check(int index, int last) {
        if (index < 0 || index > last) throw ArgumentOutOfRangeException("index");
    }
    // Raises no event; the caller does that once its change is complete.
    T Take(int index) {
        Check(index, Count() - 1);
        T item = items[static_cast<size_t>(index)];
        items.erase(items.begin() + index);
        return item;
    }

    std::vector<T> items;
    Event<Change> changed;
};

}
