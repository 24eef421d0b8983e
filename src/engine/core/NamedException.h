#pragma once

#include <string>

namespace merivo {

/// An exception that log lines can call by more than the name of its class.
class NamedException {
public:
    virtual ~NamedException() = default;
    /// Empty when that name says enough.
    virtual std::string TypeName() const = 0;
};

}
