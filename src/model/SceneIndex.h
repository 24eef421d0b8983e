#pragma once

#include <optional>

#include "engine/promises/Promise.h"

namespace merivo {

/// A 3D scene that is downloaded in a bundle.
struct EngineScene {
    static void Describe(TypeBuilder<EngineScene>& type);
    std::string resourceId, name, description, assetBundleName;
};

using EngineScenes = std::vector<EngineScene>;

/// The scenes that the content brings, and the bundles that they are in.
class SceneIndex {
public:
    static constexpr std::string_view ConsumerId = "49578CF3-B450-48D5-8584-DC33104D416E";

    static Promise<> Initialize(const std::string& serializedSceneIndex);
    static void ParseScenes(const std::string& serializedSceneIndex);

    /// None before they were read.
    static const std::optional<EngineScenes>& Scenes();
    static void SetScenes(std::optional<EngineScenes> scenes);
    static std::optional<std::string> GetAssetBundleName(const std::string& sceneResourceId);
};

}
