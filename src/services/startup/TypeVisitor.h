#pragma once

#include <functional>
#include <limits>

#include "engine/types/Type.h"

namespace merivo {

/// Lets parts of the app find the classes that matter to them, so that no list has to name them: before the first scene
/// each visitor is shown every class that `Types` knows, and then none, which means that all have been seen.
class TypeVisitor {
public:
    using Visit = std::function<void(const Type* type)>;

    /// Lower orders visit first.
    static void Add(Visit visit, int order = std::numeric_limits<int>::max());
    /// Before the first scene. An exception ends all visits.
    static void VisitTypes();
};

}
