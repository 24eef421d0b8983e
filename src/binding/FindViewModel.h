#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// By the name of its class, or of one that this is derived from.
bool IsCalled(const Type& viewModel, std::string_view className);

/// The nearest object, this one or above it, that has a component of the class; none when there is no such.
Ref<SceneObject> FindViewModel(SceneObject& from, std::string_view className);

}
