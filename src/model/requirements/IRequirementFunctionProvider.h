#pragma once

#include <functional>
#include <string>

#include "engine/events/Action.h"

namespace merivo {

/// Answers a requirement: whether something holds for the text behind its "=". Two made apart for the same method of
/// the same object are equal, as actions are.
class RequirementFunction {
public:
    RequirementFunction() = default;
    template <auto method, class Owner>
    RequirementFunction(BoundMethod<method, Owner> bound)
        : owner(&bound.owner->SharedPart()),
          methodName(&actions::nameOf<method>),
          ask([object = bound.owner](const std::string& argument) { return (object->*method)(argument); }) {}

    explicit operator bool() const { return static_cast<bool>(ask); }
    bool operator()(const std::string& argument) const { return ask(argument); }
    bool operator==(const RequirementFunction& other) const {
        return owner == other.owner && methodName == other.methodName;
    }

private:
    Ref<Shared> owner;
    const std::string_view* methodName = nullptr;
    std::function<bool(const std::string&)> ask;
};

class IRequirementFunctionProvider {
public:
    virtual ~IRequirementFunctionProvider() = default;
    /// None when it doesn't know the name.
    virtual RequirementFunction GetFunction(const std::string& name) const = 0;
};

}
