#pragma once

#include "engine/core/Exceptions.h"

namespace merivo {

/// Base of the exceptions that stand for a fault of the app's own kind, such as a missing setting.
class QuorlanException : public Exception {
public:
    using Exception::Exception;
    ~QuorlanException() override = 0; // each fault has a class of its own
};
inline QuorlanException::~QuorlanException() = default;

}
