/*
 * An exception that carries several others and joins their messages into its own, so that reading
 * the message alone still shows each reason.
 */
#pragma once

#include <vector>

#include "engine/core/Exceptions.h"

namespace merivo {

/// Several things failed, each for a reason of its own.
class AggregateException : public Exception {
public:
    // The base is built before the member, so Describe reads the vector before it is moved from.
    explicit AggregateException(std::vector<std::exception_ptr> failures)
        : Exception(Describe(failures)), failures(std::move(failures)) {}
    const std::vector<std::exception_ptr>& InnerExceptions() const { return failures; }

private:
    static std::string Describe(const std::vector<std::exception_ptr>& failures) {
        std::string message = "One or more errors occurred.";
        // Failures "a" and "b" give "One or more errors occurred. (a) (b)".
        for (auto& failure : failures) message += " (" + MessageOf(failure) + ")";
        return message;
    }

    std::vector<std::exception_ptr> failures;
};

}
