/*
 * Calls Initialize on the enabled IInitializable components of each loaded scene, once
 * SelfInitialize has hooked it to the scene event.
 */
#include "services/startup/AutoInitializer.h"

#include "binding/scene/IInitializable.h"

namespace merivo {

void AutoInitializer::InitializeObjectsInScene(const Ref<Scene>& scene, LoadMode) {
    std::vector<Ref<IInitializable>> found;
    for (auto& root : scene->RootObjects()) root->CollectBelow<IInitializable>(found, Inactive::Include);
    // The list is complete before the first call, so components that an Initialize adds aren't
    // visited here.
    std::erase_if(found, [](auto& component) { return !As<Component>(component)->IsEnabled(); });
    for (auto& component : found)
        if (component) component->Initialize();
}

void AutoInitializer::SelfInitialize() { Scenes::SceneLoaded().AddListener(&InitializeObjectsInScene); }

}
