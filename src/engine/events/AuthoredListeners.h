#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/types/Value.h"

namespace merivo {

/// A listener that came with a scene or template: a method, or a property to set, of an object named there.
struct AuthoredListener {
    Ref<Shared> target;
    std::string method;
    Value constant; ///< passed in place of the event's own argument
    bool hasConstant = false;

    void Invoke(std::span<const Value> arguments) const;
    bool operator==(const AuthoredListener&) const = default;
};

class AuthoredListeners : public std::vector<AuthoredListener> {};

}
