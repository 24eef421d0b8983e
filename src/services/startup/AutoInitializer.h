#pragma once

#include "engine/scene/Scene.h"

namespace merivo {

/// Makes components that are `IInitializable` ready when their scene was loaded: before anything in it starts, and even
/// when their object is not active yet.
class AutoInitializer {
public:
    /// Before the first scene. From then on it cares for each that is loaded.
    static void SelfInitialize();
    static void InitializeObjectsInScene(const Ref<Scene>& scene, LoadMode loadMode);
};

}
