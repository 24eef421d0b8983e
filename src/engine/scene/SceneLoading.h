#pragma once

#include "engine/scene/Scene.h"
#include "engine/scene/SceneReader.h"
#include "engine/time/AsyncOperation.h"

namespace merivo {

class AssetBundle;

/// A scene on its way: it is read over as many frames as it needs, and then comes as a whole.
class SceneLoading final : public AsyncOperation {
    TYPE(SceneLoading, AsyncOperation)
public:
    /// Held back, it is read but doesn't come; its progress then stays at 0.9.
    void SetHeld(bool value) { isHeld = value; }
    /// None until it has come.
    const Ref<Scene>& GetScene() const { return scene; }

    /// Where a scene is found: in the package, or in a bundle.
    struct Place {
        std::string path;
        int buildIndex = -1;
        Ref<AssetBundle> bundle;
    };
    SceneLoading(Place place, LoadMode mode);

    /// Whether so much has just come that the first picture of it can wait for the next frame. Asked once a step.
    static bool HasTakenTheFrame();

protected:
    bool Work() override;

private:
    void Open();

    Place place;
    LoadMode mode;
    bool isHeld = false, isOpen = false, isRead = false, isLarge = false;
    std::optional<SceneReader> reader;
    Ref<Scene> scene;
};

/// "Config/Scenes" in the package: the paths of its scenes. Their places in the list are their build indices.
class SceneList : public Object {
    TYPE(SceneList, Object)
    static void Describe(TypeBuilder<SceneList>& type);

public:
    std::vector<std::string> scenes;
};

}
