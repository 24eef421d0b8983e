#pragma once

#include <exception>
#include <string>

namespace merivo {

/// Base of the exceptions that the system throws itself. Their names show in log lines.
class Exception : public std::exception {
public:
    explicit Exception(std::string message = "An error occurred.", std::exception_ptr inner = nullptr)
        : message(std::move(message)), inner(std::move(inner)) {}

    const char* what() const noexcept override { return message.c_str(); }
    const std::string& Message() const { return message; }
    const std::exception_ptr& Inner() const { return inner; }

private:
    std::string message;
    std::exception_ptr inner;
};

class ArgumentException : public Exception {
public:
    explicit ArgumentException(std::string message, std::string parameter = {})
        : Exception(std::move(message)), parameter(std::move(parameter)) {}
    const std::string& Parameter() const { return parameter; }

private:
    std::string parameter;
};

class ArgumentNullException : public ArgumentException {
public:
    explicit ArgumentNullException(std::string parameter, std::string message = "Value cannot be null.")
        : ArgumentException(std::move(message), std::move(parameter)) {}
};

class ArgumentOutOfRangeException : public ArgumentException {
public:
    explicit ArgumentOutOfRangeException(
        std::string parameter, std::string message = "Specified argument was out of the range of valid values.",
        std::string actualValue = {})
        : ArgumentException(std::move(message), std::move(parameter)), actualValue(std::move(actualValue)) {}
    /// As text; empty where it wasn't told.
    const std::string& ActualValue() const { return actualValue; }

private:
    std::string actualValue;
};

#define MERIVO_EXCEPTION(Name, text)                                                  \
    class Name : public Exception {                                                   \
    public:                                                                           \
        explicit Name(std::string message = text, std::exception_ptr inner = nullptr) \
            : Exception(std::move(message), std::move(inner)) {}                      \
    }

MERIVO_EXCEPTION(InvalidOperationException, "The operation is not valid in the current state.");
MERIVO_EXCEPTION(InvalidCastException, "The value is of another type.");
MERIVO_EXCEPTION(NullReferenceException, "A reference is empty.");
MERIVO_EXCEPTION(IndexOutOfRangeException, "The index is outside the bounds.");
MERIVO_EXCEPTION(FormatException, "The text has the wrong format.");
MERIVO_EXCEPTION(OverflowException, "The number is too large or too small.");
MERIVO_EXCEPTION(KeyNotFoundException, "The key is not there.");
MERIVO_EXCEPTION(NotSupportedException, "This is not supported.");
MERIVO_EXCEPTION(NotImplementedException, "This is not implemented.");
/// What a promise is rejected with when nobody will settle it any more.
MERIVO_EXCEPTION(CancelledException, "The operation was cancelled.");
/// The one who was to settle a promise, or to handle it, has ended: that is how things end, and no fault.
class OwnerGoneException : public CancelledException {
public:
    using CancelledException::CancelledException;
};

template <class E>
std::exception_ptr Failure(E exception) {
    return std::make_exception_ptr(std::move(exception));
}

/// The message of whatever was thrown, with those of its causes.
std::string MessageOf(const std::exception_ptr& exception);
/// The simple class name of whatever was thrown.
std::string TypeNameOf(const std::exception_ptr& exception);

/// The exception as an E, or none.
template <class E, class F>
bool HandleAs(const std::exception_ptr& exception, F&& handler) {
    try {
        std::rethrow_exception(exception);
    } catch (const E& matching) {
        handler(matching);
        return true;
    } catch (...) {
        return false;
    }
}

}
