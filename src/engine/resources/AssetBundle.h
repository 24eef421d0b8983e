#pragma once

#include "engine/resources/AssetSource.h"
#include "engine/time/AsyncOperation.h"

namespace merivo {

/// A downloaded file with templates, or with one scene, and with the meshes, pictures and sounds that these refer to.
class AssetBundle : public Object {
    TYPE(AssetBundle, Object)
public:
    /// None, with a line in the log, when the text is no bundle. One of the same name that is loaded is given instead.
    static Ref<AssetBundle> Load(std::string_view json, const std::string& fileName);
    static Ref<Loading<AssetBundle>> LoadFile(std::string path);
    static const std::vector<Ref<AssetBundle>>& Loaded();

    bool IsSceneBundle() const { return scene.has_value(); }
    /// One, or none for a bundle of templates.
    std::vector<std::string> ScenePaths() const;
    /// Without its parts, which only the others refer to.
    std::vector<std::string> AssetNames() const;
    /// Without a result when the asset is missing, or of another class.
    template <class T>
    Ref<Loading<T>> LoadAsset(const std::string& name) {
        return New<Loading<T>>([self = Ref(this), name] { return self->Assets().template Load<T>(name); },
                               BuildingPartsOf(name));
    }
    AssetSource& Assets();

    /// What was loaded from it is destroyed with it, or stays.
    enum class Objects { Destroy, Keep };
    void Unload(Objects objects);

    AssetBundle();
    ~AssetBundle() override;
    std::optional<std::string> SceneText() const;

private:
    /// Builds the package's templates that an asset is made of, some in each frame. True once all are there.
    std::function<bool()> BuildingPartsOf(const std::string& name);

    class Content;
    struct SceneDocument {
        std::string path, json;
    };
    std::unique_ptr<Content> content;
    std::optional<SceneDocument> scene;
};

}
