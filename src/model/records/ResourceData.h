#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Base of the records that other content refers to.
class ResourceData : public Shared {
    TYPE(ResourceData, Shared)
    static void Describe(TypeBuilder<ResourceData>& type);

public:
    std::string resourceId;
};

}
