/*
 * Turns the JSON text of a bundle into named assets and at most one scene, and keeps the loaded
 * bundles in a list for the run. Load checks the whole text before it makes a bundle, then copies
 * each asset as text into the content. That is an asset source, so objects are made only when
 * someone asks for them, through its Read. Unload takes the bundle off the list and settles what
 * becomes of the objects made so far.
 */
#include "engine/resources/AssetBundle.h"

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/resources/JsonFile.h"
#include "engine/resources/Resources.h"
#include "engine/text/Base64.h"
#include "engine/time/Clock.h"

namespace merivo {

class AssetBundle::Content : public AssetSource {
public:
    struct Asset {
        bool isDocument;
        std::string text; ///< JSON, or bytes in Base64
        bool isPart;      ///< nobody asks for it but the others
    };

    void SetLogName(const std::string& bundle) { logName = bundle + "/"; }
    std::vector<std::pair<std::string, Asset>> assets;

protected:
    // The first ending tells which kind is wanted, so a document and a file of bytes may share a
    // name without being mixed up. The endings must not be empty.
    std::optional<std::string> Read(const std::string& name, const std::vector<std::string>& endings) override {
        bool wantsDocument = endings.front() == ".json";
        for (auto& [known, asset] : assets)
            if (known == name && asset.isDocument == wantsDocument)
                return asset.isDocument ? asset.text : FromBase64(asset.text);
        return {};
    }
};

namespace {

struct State {
    std::vector<Ref<AssetBundle>> loaded;
    std::vector<std::unique_ptr<AssetSource>> kept; ///< what outlived its bundle, until the end of the run
};
PerRun<State> state;

}

AssetBundle::AssetBundle() : content(std::make_unique<Content>()) {}
// Stands here and not in the header because the unique_ptr needs the full Content to destroy it.
AssetBundle::~AssetBundle() = default;

const std::vector<Ref<AssetBundle>>& AssetBundle::Loaded() { return state->loaded; }

AssetSource& AssetBundle::Assets() { return *content; }

Ref<Loading<AssetBundle>> AssetBundle::LoadFile(std::string path) {
    return New<Loading<AssetBundle>>([path = std::move(path)]() -> Ref<AssetBundle> {
        auto json = Files::Read(path);
        if (json) return Load(*json, path);
        Console::Error("The bundle " + path + " is missing.");
        return {};
    });
}

Ref<AssetBundle> AssetBundle::Load(std::string_view json, const std::string& fileName) {
    auto file = ReadJson(json, fileName);
    if (!file) return {};
    std::string name = TextMember(*file, "name");
    const Json *scene = Member(*file, "scene"), *assets = Member(*file, "assets"), *parts = Member(*file, "parts");
    if (name.empty() || (!scene && !assets) || (scene && !Member(*scene, "objects")) ||
        (assets && !assets->is_object()) || (parts && !parts->is_object())) {
        Console::Error(fileName + " is no bundle: it needs a name, and assets or a scene with objects.");
        return {};
    }
    // The name inside the text decides, not the path: a second file that calls itself the same
    // gives the bundle already loaded, and its own assets are dropped.
    auto known = std::ranges::find(state->loaded, name, [](auto& bundle) { return bundle->Name(); });
    if (known != state->loaded.end()) return *known;

    auto bundle = New<AssetBundle>();
    bundle->SetName(name);
    bundle->content->SetLogName(name);
    if (scene) bundle->scene = {TextMember(*scene, "path"), Member(*scene, "objects")->dump()};
    // Assets go in before parts, and Read takes the first match, so an asset wins over a part of
    // the same name and kind.
    for (auto* list : {assets, parts})
        if (list)
            EachMember(*list, [&](const std::string& key, const Json& asset) {
                bool isDocument = !asset.is_string();
                std::string content = isDocument ? asset.dump() : asset.get<std::string>();
                bundle->content->assets.push_back({key, {isDocument, std::move(content), list == parts}});
            });
    state->loaded.push_back(bundle);
    return bundle;
}

std::vector<std::string> AssetBundle::ScenePaths() const {
    return scene ? std::vector{scene->path} : std::vector<std::string>();
}

std::optional<std::string> AssetBundle::SceneText() const { return scene ? std::optional(scene->json) : std::nullopt; }

std::vector<std::string> AssetBundle::AssetNames() const {
    std::vector<std::string> names;
    for (auto& [name, asset] : content->assets)
        if (!asset.isPart) names.push_back(name);
    return names;
}

// The returned function is called again and again until it gives true. It holds the bundle by a
// Ref, and its list of parts lives on between the calls, which is why it is mutable.
std::function<bool()> AssetBundle::BuildingPartsOf(const std::string& name) {
    return [self = Ref(this), name, parts = std::optional<std::vector<std::string>>()]() mutable {
        // Only the first call looks for the parts. An asset that is unknown, no document or
        // unreadable gets an empty list, and so is done at once.
        if (!parts) {
            auto known = std::ranges::find(self->content->assets, name, [](auto& asset) { return asset.first; });
            const bool isDocument = known != self->content->assets.end() && known->second.isDocument;
            auto json = isDocument ? TryReadJson(known->second.text) : std::nullopt;
            parts = json ? Resources::Package().ReadAhead(*json) : std::vector<std::string>();
        }
        constexpr double seconds = 0.002;
        return Resources::Package().BuildAhead(*parts, Clock::RealTime() + seconds);
    };
}

void AssetBundle::Unload(Objects objects) {
    std::erase(state->loaded, this);
    content->assets.clear();
    scene = {};
    // The destructor of a source destroys its objects. To let them stay, the old content moves to
    // the state of the run, and an empty one takes its place so that Assets still has something to
    // refer to.
    if (objects == Objects::Destroy) content->DestroyAll();
    else state->kept.push_back(std::exchange(content, std::make_unique<Content>()));
}

}
