/*
 * Finds, reads and keeps the objects of a source by name and class. Load and CopyTemplate both go
 * through Find, which reads what the map of entries lacks: from a template document, a loader's
 * file or a document of fields. For templates, ReadAhead can parse the documents beforehand, and
 * BuildAhead then fills the entries from the list it returned. UnloadUnused thins the map out and
 * DestroyAll empties it. The loaders are shared by all sources.
 */
#include "engine/resources/AssetSource.h"

#include <set>

#include "engine/core/Exceptions.h"
#include "engine/core/Workers.h"
#include "engine/log/Console.h"
#include "engine/resources/FileBeingRead.h"
#include "engine/resources/JsonFile.h"
#include "engine/scene/SceneReader.h"
#include "engine/time/Clock.h"

namespace merivo {

static std::vector<AssetLoader>& Loaders() {
    // Made at the first use and never deleted, so loaders can be added during static
    // initialization and outlast other statics.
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
    Entry* entry = Find(isPart ? TypeOf<SceneObject>() : type, std::string(name));
    if (!entry || !entry->object) return {};
    entry->isGivenOut = true;
    // A template is found by its root, so a component's class is looked up on that root
    // afterwards.
    if (!isPart || entry->object->GetType().IsA(type)) return entry->object;
    return As<SceneObject>(entry->object)->GetComponent(type);
}

Ref<SceneObject> AssetSource::CopyTemplate(std::string_view name) {
    Entry* entry = Find(TypeOf<SceneObject>(), std::string(name));
    if (!entry || !entry->object || !entry->isComplete) return {};
    const bool isFirst = entry->copies++ == 0;
    // The first copy takes the object itself and leaves the entry empty with a count of 1. A
    // second call makes Find read the document again, the count becomes 2, and from then on the
    // object stays and is copied. An object that Load gave out is never handed over, since others
    // may hold it.
    if (isFirst && entry->isDocument && !entry->isGivenOut)
        return As<SceneObject>(std::exchange(entry->object, nullptr));
    return As<SceneObject>(entry->object)->Copy();
}

const AssetLoader* AssetSource::FindLoader(const Type& type) {
    // A loader also serves the base classes of what it makes. The pointer leads into the list and
    // lasts only until the next AddLoader.
    auto loader = std::ranges::find_if(Loaders(), [&](auto& each) { return each.type->IsA(type); });
    return loader != Loaders().end() ? &*loader : nullptr;
}

/// None when it is missing, which it may not be the next time.
AssetSource::Entry* AssetSource::Find(const Type& type, const std::string& name) {
    const AssetLoader* loader = FindLoader(type);
    // The entry is there before anything is read, so a document that leads back to itself meets
    // this entry instead of being read without end. References into a map stay valid while nested
    // calls add others.
    auto [known, isNew] = entries.try_emplace({name, loader ? loader->type : &type});
    Entry& entry = known->second;
    // An empty entry that was never copied is broken or still being read, and is returned as it
    // is, so a broken file is logged once. One that was copied gave its object away and is read
    // again.
    const bool isGone = !entry.object && (entry.object != nullptr || entry.copies > 0);
    if (!isNew && !isGone) return &entry;
    entry = {{}, false, false, false, entry.copies};

    bool isTemplate = &type == &TypeOf<SceneObject>();
    const bool isForLater = loader && loader->loadLater;
    std::optional<std::string> document, file;
    if (isTemplate && ahead.contains(name)) document.emplace(); // its text was read already
    else if (isTemplate || !loader) document = Read(name, {".json"});
    if (!document && loader && !isForLater) file = Read(name, loader->endings);
    if (!document && !file && !(isForLater && Has(name, loader->endings))) {
        // Without this the name would count as broken and not be looked for again.
        entries.erase(known);
        return nullptr;
    }
    if (isForLater) {
        // What was loaded is destroyed before its source is gone.
        entry.object =
            loader->loadLater([this, name, endings = loader->endings] { return Read(name, endings).value_or(""); });
    } else if (file) {
        entry.object = ReadWith(*loader, *file, name);
    } else if (isTemplate) {
        entry.isDocument = true;
        ReadTemplate(entry, *document, name);
    } else if (auto record = As<Object>(type.Create())) {
        // Stored before its fields are read, so that a field which refers to this record finds it.
        entry.object = record;
        SceneReader::ReadFields(*document, *record, logName + name, this);
    }
    // "trees/Oak" becomes "Oak". Without a slash, npos + 1 wraps to 0 and the whole name is taken.
    if (entry.object && entry.object->Name().empty()) entry.object->SetName(name.substr(name.rfind('/') + 1));
    entry.isComplete = true;
    return &entry;
}

Ref<Object> AssetSource::ReadWith(const AssetLoader& loader, const std::string& file, const std::string& name) {
    FileBeingRead reading(logName + name, loader.type == &TypeOf<SceneObject>());
    try {
        return loader.load(file);
    } catch (const Exception& e) {
        Console::Error(logName + name + " can't be used: " + e.Message());
        return {};
    }
}

void AssetSource::ReadTemplate(Entry& entry, const std::string& json, const std::string& name) {
    SceneReader reader(logName + name, this);
    if (auto parsed = ahead.find(name); parsed != ahead.end()) reader.Open(parsed->second);
    else if (!reader.Open(json)) return;
    // Its own fields may lead back to it.
    if (auto& roots = reader.TakeRoots(); !roots.empty()) entry.object = roots.front();
    reader.Continue(INFINITY);
}

static void FindTemplates(const Json& part, std::set<std::string>& names) {
    if (auto name = TextMember(part, "template"); !name.empty()) names.insert(name);
    if (part.is_structured())
        for (auto& inner : part) FindTemplates(inner, names);
}

// Works in rounds: if the scene names A, and A names B and C, the first round reads A and the
// second B and C. The list is then A, B, C, and BuildAhead, taking from its end, makes the parts
// before A.
std::vector<std::string> AssetSource::ReadAhead(const Json& scene) {
    std::vector<std::string> all;
    std::set<std::string> names;
    FindTemplates(scene, names);
    while (!names.empty()) {
        std::vector<std::pair<std::string, std::string>> texts;
        for (auto& name : names) {
            if (ahead.contains(name) || entries.contains({name, &TypeOf<SceneObject>()})) continue;
            // Listed even without a document, since a loader may have a file of that name.
            all.push_back(name);
            if (auto text = Read(name, {".json"})) texts.emplace_back(name, *std::move(text));
        }
        std::vector<std::optional<Json>> documents(texts.size());
        // Each job writes only its own slot of a vector that has its full size already, so no lock
        // is needed.
        Workers::Get().Run(texts.size(), [&](size_t i) { documents[i] = TryReadJson(texts[i].second); });
        names.clear();
        for (size_t i = 0; i < texts.size(); i++) {
            if (!documents[i]) continue; // whoever needs it says why
            FindTemplates(*documents[i], names);
            ahead[texts[i].first] = std::make_shared<const Json>(*std::move(documents[i]));
        }
    }
    return all;
}

// The clock is looked at after a template is built, so each call shortens the list, even when the
// end has passed.
bool AssetSource::BuildAhead(std::vector<std::string>& names, double end) {
    const unsigned models = FileBeingRead::ModelCount();
    while (!names.empty()) {
        Find(TypeOf<SceneObject>(), names.back());
        names.pop_back();
        if (FileBeingRead::ModelCount() != models && Clock::RealTime() > end) break;
    }
    return names.empty();
}

void AssetSource::UnloadUnused() {
    ahead.clear();
    std::vector<Ref<Object>> gone;
    std::erase_if(entries, [&](auto& each) {
        const Entry& entry = each.second;
        // The object went to its first copy. Forgetting the entry starts the count anew, while a
        // broken one stays known.
        if (!entry.object) return entry.copies > 0;
        // The parts of a template hold each other, so it has to be destroyed.
        const bool isCopiedOnly = entry.isComplete && !entry.isGivenOut && As<SceneObject>(entry.object);
        if (isCopiedOnly) gone.push_back(entry.object);
        return isCopiedOnly || entry.object->IsHeldOnce();
    });
    // Destroyed only after the pass, so that nothing touches the map during it. What these
    // templates alone held still counted as held, and can go with a later call.
    for (auto& object : gone) DestroyNow(object);
}

void AssetSource::DestroyAll() {
    // The map is emptied first, so whatever the destruction sets off doesn't meet entries that are
    // being walked through.
    for (auto& [key, entry] : std::exchange(entries, {})) DestroyNow(entry.object);
}

}
