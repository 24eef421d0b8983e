/*
 * Finds view models by class name: climbing the base classes lets derived components count, and
 * climbing the parents from the object itself makes the nearest one win.
 */
#include "binding/FindViewModel.h"

namespace merivo {

bool IsCalled(const Type& viewModel, std::string_view className) {
    for (auto* type = &viewModel; type; type = type->Base())
        if (type->Name() == className) return true;
    return false;
}

Ref<SceneObject> FindViewModel(SceneObject& from, std::string_view className) {
    for (auto* above = &from; above; above = above->Parent())
        for (auto& component : above->Components())
            if (component && IsCalled(component->GetType(), className)) return above;
    return {};
}

}
