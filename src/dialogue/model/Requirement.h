#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo::models {

/// A condition as content carries it; `merivo::Requirement` compiles and evaluates it.
struct Requirement {
    static void Describe(TypeBuilder<Requirement>& type) {
        type.Field("Value", &Requirement::value).Field("Exclusive", &Requirement::exclusive);
    }
    bool IsEmpty() const { return value.empty(); }

    std::string value;
    /// When it holds, whatever competes with its owner is out.
    bool exclusive = false;
};

}
