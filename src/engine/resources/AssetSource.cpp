#include "engine/resources/AssetSource.h"

#include "engine/scene/SceneReader.h"

namespace merivo {

static std::vector<AssetLoader>& Loaders() {
    static auto& loaders = *new std::vector<AssetLoader>;
    return loaders;
}

void AssetSource::AddLoader(AssetLoader loader) {
    std::erase_if(Loaders(), [&](auto& known) { return known.type == loader.type; });
    Loaders().push_back(std::move(loader));
}

AssetSource::~AssetSource() { DestroyAll(); }

static bool IsPartOfTemplates(const Type& type) {
    return type.IsA(TypeOf<SceneObject>()) || type.IsA(TypeOf<Component>()) || !type.IsA(TypeOf<Shared>());
}

Ref<Object> AssetSource::Load(const Type& type, std::string_view name) {
    bool isPart = IsPartOfTemplates(type);
    const Entry* entry = Find(isPart ? TypeOf<SceneObject>() : type, std::string(name));
    if (!entry || !entry->object) return {};
    if (!isPart || entry->object->GetType().IsA(type)) return entry->object;
    return As<SceneObject>(entry->object)->GetComponent(type);
}

Ref<SceneObject> AssetSource::CopyTemplate(std::string_view name) {
    const Entry* entry = Find(TypeOf<SceneObject>(), std::string(name));
    return entry && entry->object && entry->isComplete ? As<SceneObject>(entry->object)->Copy() : nullptr;
}

/// None when it is missing, which it may not be the next time.
const AssetSource::Entry* AssetSource::Find(const Type& type, const std::string& name) {
    auto loader = std::ranges::find_if(Loaders(), [&](auto& each) { return each.type->IsA(type); });
    bool isLoaded = loader != Loaders().end();
    auto [known, isNew] = entries.try_emplace({name, isLoaded ? loader->type : &type});
    Entry& entry = known->second;
    bool wasDestroyed = entry.object != nullptr && !entry.object;
    if (!isNew && !wasDestroyed) return &entry;
    entry = {};

    auto content = Read(name, isLoaded ? loader->endings : std::vector<std::string>{".json"});
    if (!content) {
        entries.erase(known);
        return nullptr;
    }
    if (isLoaded) {
        entry.object = loader->load(*content);
    } else if (&type == &TypeOf<SceneObject>()) {
        ReadTemplate(entry, *content, logName + name);
    } else if (auto record = As<Object>(type.Create())) {
        entry.object = record;
        SceneReader::ReadFields(*content, *record, logName + name, this);
    }
    if (entry.object && entry.object->Name().empty()) entry.object->SetName(name.substr(name.rfind('/') + 1));
    entry.isComplete = true;
    return &entry;
}

void AssetSource::ReadTemplate(Entry& entry, const std::string& json, const std::string& name) {
    SceneReader reader(name, this);
    if (!reader.Open(json)) return;
    // Its own fields may lead back to it.
    if (auto& roots = reader.TakeRoots(); !roots.empty()) entry.object = roots.front();
    reader.Continue(INFINITY);
}

void AssetSource::UnloadUnused() {
    std::erase_if(entries, [](auto& entry) { return entry.second.object && entry.second.object->IsHeldOnce(); });
}

void AssetSource::DestroyAll() {
    for (auto& [key, entry] : std::exchange(entries, {})) DestroyNow(entry.object);
}

}
