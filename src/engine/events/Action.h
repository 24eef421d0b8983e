#pragma once

#include <tuple>

#include "engine/core/Ref.h"
#include "engine/types/Names.h"

namespace merivo {

template <class... Args>
class Action;

namespace actions {

/// How arguments travel to listeners: large values by reference.
template <class T>
using Passed = std::conditional_t<std::is_scalar_v<T> || std::is_reference_v<T>, T, const T&>;

/// The name of a method, to which all actions that call it refer.
template <auto method>
inline constexpr std::string_view nameOf = names::OfValue<method>();

/// A function with what it captured, without the arguments that it takes.
class AnyClosure : public Shared {
public:
    /// Plain functions are known by their address, all others by where they are kept.
    virtual const void* Identity() const { return this; }
};

template <class Function>
class Closure final : public AnyClosure {
public:
    explicit Closure(Function function) : function(std::move(function)) {}
    const void* Identity() const override {
        if constexpr (std::is_pointer_v<Function>) return reinterpret_cast<const void*>(function);
        else return this;
    }
    Function function;
};

/// Calls with as many of the arguments as the callable takes, so that `Refresh()` can listen to an event with a value.
template <class Function, class Tuple, size_t count = std::tuple_size_v<Tuple>>
constexpr int AcceptedCount() {
    constexpr bool accepts = []<size_t... i>(std::index_sequence<i...>) {
        return std::is_invocable_v<Function, std::tuple_element_t<i, Tuple>...>;
    }(std::make_index_sequence<count>());
    if constexpr (accepts) return count;
    else if constexpr (count == 0) return -1;
    else return AcceptedCount<Function, Tuple, count - 1>();
}

template <class Function, class... Args>
concept Accepts = AcceptedCount<Function, std::tuple<Args...>>() >= 0;

template <class Function, class... Args>
void Call(Function&& function, Args... arguments) {
    constexpr size_t count = AcceptedCount<Function, std::tuple<Args...>>();
    auto all = std::forward_as_tuple(std::forward<Args>(arguments)...);
    [&]<size_t... i>(std::index_sequence<i...>) {
        function(std::get<i>(std::move(all))...);
    }(std::make_index_sequence<count>());
}

}

namespace actions {

/// What actions of all kinds of arguments have in common, so that lists of listeners need only one kind of code.
class Base {
public:
    explicit operator bool() const { return invoke; }
    /// Methods of the same object with the same name, whichever class bound them; the same function, or the same copy
    /// of a lambda.
    bool operator==(const Base& other) const;

    /// The owner was destroyed: calling it does nothing.
    bool IsOrphaned() const { return owner.Get() && !owner->IsAlive(); }
    const Ref<Shared>& Owner() const { return owner; }
    /// Empty for lambdas.
    std::string_view MethodName() const { return methodName ? *methodName : std::string_view(); }
    void DropReferences() { *this = {}; }

private:
    template <class...>
    friend class merivo::Action;

    Ref<Shared> owner;
    const std::string_view* methodName = nullptr;
    Ref<AnyClosure> closure;
    void (*invoke)() = nullptr; ///< of the type that the arguments ask for
};

}

/// A method with its object, before it is known which arguments it will get. Made by `Bind`.
template <auto method, class Owner>
struct BoundMethod {
    Owner* owner;
};

/// An operation that belongs to somebody. Two made apart for the same method of the same object are equal, as are those
/// made from the same function; one made from a lambda equals only its copies. An action whose owner is an engine
/// object does nothing once that was destroyed.
template <class... Args>
class Action : public actions::Base {
    using Invoke = void (*)(Shared* owner, actions::AnyClosure* closure, actions::Passed<Args>...);

public:
    Action() = default;
    Action(std::nullptr_t) {}

    /// What the lambda captures must outlive the wait: `Ref`s, never a bare `this`. See `Bind` for that.
    template <class Function>
        requires(!std::is_base_of_v<Action, std::remove_cvref_t<Function>> &&
                 actions::Accepts<std::remove_cvref_t<Function>&, actions::Passed<Args>...>)
    Action(Function&& function) : Action(Ref<Shared>(), std::forward<Function>(function)) {}

    template <class Function>
        requires actions::Accepts<std::remove_cvref_t<Function>&, actions::Passed<Args>...>
    Action(Ref<Shared> owner, Function&& function) {
        using Plain = std::decay_t<Function>;
        if constexpr (std::is_pointer_v<Plain>)
            if (!function) return;
        this->owner = std::move(owner);
        closure = New<actions::Closure<Plain>>(std::forward<Function>(function));
        Set([](Shared*, actions::AnyClosure* closure, actions::Passed<Args>... arguments) {
            actions::Call<Plain&, actions::Passed<Args>...>(static_cast<actions::Closure<Plain>*>(closure)->function,
                                                            arguments...);
        });
    }

    template <auto method, class Owner>
    Action(BoundMethod<method, Owner> bound) {
        owner = &bound.owner->SharedPart();
        methodName = &actions::nameOf<method>;
        Set([](Shared* owner, actions::AnyClosure*, actions::Passed<Args>... arguments) {
            Owner* object;
            if constexpr (std::is_base_of_v<Shared, Owner>) object = static_cast<Owner*>(owner);
            else object = dynamic_cast<Owner*>(owner);
            auto call = [object](auto&&... accepted) -> decltype((std::declval<Owner&>().*method)(accepted...)) {
                return (object->*method)(accepted...);
            };
            static_assert(actions::Accepts<decltype(call)&, actions::Passed<Args>...>,
                          "The method takes other arguments than the event gives.");
            actions::Call<decltype(call)&, actions::Passed<Args>...>(call, arguments...);
        });
    }

    /// Does nothing when the action is empty or its owner was destroyed.
    void operator()(actions::Passed<Args>... arguments) const { Call(*this, arguments...); }

    /// The same for one that a list has kept without its type.
    static void Call(const actions::Base& action, actions::Passed<Args>... arguments) {
        if (action.invoke && !action.IsOrphaned())
            reinterpret_cast<Invoke>(action.invoke)(action.owner.Get(), action.closure.Get(), arguments...);
    }

private:
    void Set(Invoke function) { invoke = reinterpret_cast<void (*)()>(function); }
};

/// `Bind<&Panel::Refresh>(this)`: the action that calls the method.
template <auto method, class Owner>
BoundMethod<method, Owner> Bind(Owner* owner) {
    return {owner};
}
template <auto method, class Owner>
BoundMethod<method, Owner> Bind(const Ref<Owner>& owner) {
    return {owner.Get()};
}

namespace actions {

template <class Function>
struct OwnedFunction {
    Ref<Shared> owner;
    Function function;

    template <class... Args>
        requires Accepts<Function&, Passed<Args>...>
    operator Action<Args...>() && {
        return Action<Args...>(std::move(owner), std::move(function));
    }
};

}

/// `Bind(this, [this] { … })`: an action of its own that ends with its owner, which makes capturing `this` safe.
template <class Owner, class Function>
    requires requires(Owner* owner) { owner->SharedPart(); }
actions::OwnedFunction<std::remove_cvref_t<Function>> Bind(Owner* owner, Function&& function) {
    return {&owner->SharedPart(), std::forward<Function>(function)};
}

}
