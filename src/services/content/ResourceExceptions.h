#pragma once

#include "foundation/QuorlanException.h"

namespace merivo {

/// Something is wrong with a resource of the content.
class ResourceException : public QuorlanException {
protected:
    using QuorlanException::QuorlanException;
};

/// It doesn't exist, or is empty where it is needed.
class MissingResourceException : public ResourceException {
public:
    using ResourceException::ResourceException;
};

/// It exists, but can't be used.
class InvalidResourceException : public ResourceException {
public:
    using ResourceException::ResourceException;
};

/// Two classes that read documents have the same GUID.
class DuplicateGuidException : public QuorlanException {
public:
    using QuorlanException::QuorlanException;
};

/// Whether it is missing for want of a connection: then it is there the next time, or soon.
bool IsHeldUp(const std::exception_ptr& failure);

}
