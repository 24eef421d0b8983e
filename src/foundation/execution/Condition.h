#pragma once

#include <functional>

#include "engine/events/Action.h"

namespace merivo {

/// A question that is asked again and again until the answer is yes. Made like an action:
/// `Bind(this, [this] { return isReady; })` is over with its owner. A bare lambda holds what it needs by `Ref`.
class Condition {
public:
    Condition() = default;
    Condition(std::nullptr_t) {}
    template <class Function>
        requires(!std::is_same_v<Function, Condition> && std::is_invocable_r_v<bool, Function&>)
    Condition(Function ask) : ask(std::move(ask)) {}
    template <class Function>
    Condition(actions::OwnedFunction<Function> bound) : owner(std::move(bound.owner)), ask(std::move(bound.function)) {}
    template <auto method, class Owner>
    Condition(BoundMethod<method, Owner> bound)
        : owner(&bound.owner->SharedPart()), ask([object = bound.owner] { return (object->*method)(); }) {}

    explicit operator bool() const { return static_cast<bool>(ask); }
    bool IsOrphaned() const { return owner.Get() && !owner->IsAlive(); }
    bool operator()() const { return ask(); }

private:
    Ref<Shared> owner;
    std::function<bool()> ask;
};

}
