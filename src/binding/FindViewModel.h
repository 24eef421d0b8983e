#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// Whether the class, or one that it is derived from, has the name.
bool IsCalled(const Type& viewModel, std::string_view className);

/// The first component of exactly this class; when there is none, the first of a class that is derived from it.
template <class T>
Ref<T> FindCalled(const std::vector<Ref<T>>& components, std::string_view className) {
    Ref<T> derived;
    for (auto& component : components) {
        if (!component || !IsCalled(component->GetType(), className)) continue;
        if (component->GetType().Name() == className) return component;
        if (!derived) derived = component;
    }
    return derived;
}

/// The nearest object, this one or above it, that has a component of the class; none when there is no such.
Ref<SceneObject> FindViewModel(SceneObject& from, std::string_view className);

}
