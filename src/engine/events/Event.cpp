/*
 * Keeps the listeners added at run time in one shared list, and the authored ones apart in a
 * vector made on demand. Snapshot hands the shared list out, so Add and Remove go through
 * ForWriting, which copies it while somebody else holds it.
 */
#include "engine/events/Event.h"

#include <algorithm>

namespace merivo::events {

Listeners::Listeners(const Listeners& other) { *this = other; }

Listeners& Listeners::operator=(const Listeners& other) {
    if (this != &other) authored = other.authored ? std::make_unique<AuthoredListeners>(*other.authored) : nullptr;
    return *this;
}

std::vector<actions::Base>& Listeners::ForWriting() {
    if (!list.Get()) {
        list = New<List>();
    } else if (!list->IsHeldOnce()) {
        // An invocation that runs keeps its list; the change goes into a copy.
        auto copy = New<List>();
        // Keeps the spare room: with 5 items in a capacity of 8, a copy cut to size would look
        // full to the next Add.
        copy->items.reserve(list->items.capacity());
        copy->items = list->items;
        list = std::move(copy);
    }
    return list->items;
}

void Listeners::Add(actions::Base listener) {
    if (!listener) return;
    auto& items = ForWriting();
    // Orphans are swept only when the vector would otherwise have to grow, so most additions skip
    // the search.
    if (items.size() == items.capacity()) std::erase_if(items, [](auto& known) { return known.IsOrphaned(); });
    items.push_back(std::move(listener));
}

void Listeners::Remove(const actions::Base& listener) {
    // Looks first, so that removing an unknown listener never costs a copy of the list.
    if (list.Get() && std::ranges::find(list->items, listener) != list->items.end()) std::erase(ForWriting(), listener);
}

void Listeners::Clear() {
    list = nullptr;
    authored = nullptr;
}

bool Listeners::HasAny() const {
    return HasAuthored() ||
           (list.Get() && std::ranges::any_of(list->items, [](auto& known) { return !known.IsOrphaned(); }));
}

bool Listeners::HasAuthored(const actions::Base& listener) const {
    return authored && std::ranges::any_of(*authored, [&](auto& known) {
               return known.target == listener.Owner() && known.method == listener.MethodName();
           });
}

AuthoredListeners& Listeners::Authored() {
    if (!authored) authored = std::make_unique<AuthoredListeners>();
    return *authored;
}

void Listeners::InvokeAuthored(std::span<const Value> arguments) const {
    // A listener may add or clear authored ones while it runs, which would upset a loop over the
    // original.
    AuthoredListeners snapshot = *authored;
    for (auto& listener : snapshot) listener.Invoke(arguments);
}

}
