/*
 * Reads the list of scenes from its XML document and finds the bundle that a scene is in.
 * Initialize logs and parses, ParseScenes replaces the list as a whole, and the lookups read what
 * it left behind. Until a document was read there is no list at all, which differs from an empty
 * one.
 */
#include "model/SceneIndex.h"

#include "engine/core/PerRun.h"
#include "engine/records/XmlConverter.h"
#include "foundation/logging/Log.h"

namespace merivo {

namespace {

struct SceneDocument {
    static void Describe(TypeBuilder<SceneDocument>& type) {
        type.Named("Scenes").Field("EngineScene", &SceneDocument::scenes).Unwrapped().SkipsBadItems();
    }
    EngineScenes scenes;
};
PerRun<std::optional<EngineScenes>> current;

}

void EngineScene::Describe(TypeBuilder<EngineScene>& type) {
    type.Field("ResourceId", &EngineScene::resourceId)
        .Field("Name", &EngineScene::name)
        .Field("Description", &EngineScene::description)
        .Field("AssetBundleName", &EngineScene::assetBundleName);
}

Promise<> SceneIndex::Initialize(const std::string& serializedSceneIndex) {
    Console::Log(Log::Message(TypeOf<SceneIndex>(), "Scenes downloaded"));
    ParseScenes(serializedSceneIndex);
    return Promise<>::Resolved();
}

void SceneIndex::ParseScenes(const std::string& serializedSceneIndex) {
    auto document = XmlConverter::Deserialize<SceneDocument>(serializedSceneIndex);
    // A document that cannot be read also replaces the earlier list, by none.
    SetScenes(document ? std::optional(std::move(document->scenes)) : std::nullopt);
}

const std::optional<EngineScenes>& SceneIndex::Scenes() { return *current; }
void SceneIndex::SetScenes(std::optional<EngineScenes> scenes) { *current = std::move(scenes); }

std::optional<std::string> SceneIndex::GetAssetBundleName(const std::string& sceneResourceId) {
    // The first star reaches the optional, the second the list in it. Ids are compared exactly,
    // unlike those of challenges, and the first match counts. None means no list or no such scene;
    // a scene without a bundle name gives an empty text instead.
    if (*current)
        for (auto& scene : **current)
            if (scene.resourceId == sceneResourceId) return scene.assetBundleName;
    return {};
}

}
