#pragma once

#include "engine/core/Exceptions.h"
#include "engine/types/Names.h"

namespace merivo {

/// The end of a switch over all values of an enumeration: a number that came from elsewhere has no name in it.
template <class E>
[[noreturn]] void ThrowUnknown(const char* parameter, E value) {
    const auto number = std::to_string(static_cast<int>(value));
    throw ArgumentOutOfRangeException(parameter, "There is no " + std::string(names::Simple<E>()) + " " + number + ".",
                                      number);
}

}
