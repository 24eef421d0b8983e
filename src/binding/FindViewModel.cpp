#include "binding/FindViewModel.h"

namespace merivo {

Ref<SceneObject> FindViewModel(SceneObject& from, std::string_view className) {
    for (auto* above = &from; above; above = above->Parent())
        for (auto& component : above->Components())
            if (component && component->GetType().Name() == className) return above;
    return {};
}

}
