#pragma once

#include "engine/core/Exceptions.h"
#include "engine/scene/Scene.h"

namespace merivo {

/// A start goes from one scene of the package to the next, up to the menu.
inline Ref<SceneLoading> LoadNextScene() {
    try {
        return Scenes::Load(Scenes::Active()->BuildIndex() + 1);
    } catch (const ArgumentOutOfRangeException&) {
        throw IndexOutOfRangeException("Invalid scene index");
    }
}

}
