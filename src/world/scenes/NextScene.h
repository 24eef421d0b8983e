#pragma once

#include "engine/scene/Scene.h"

namespace merivo {

/// A start goes from one scene of the package to the next, up to the menu.
inline Ref<SceneLoading> LoadNextScene() { return Scenes::Load(Scenes::Active()->BuildIndex() + 1); }

}
