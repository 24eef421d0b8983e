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

}
