/*
 * Finds the app's texts by path without ending, first in the added folders and last in the
 * package's own. LoadText and HasText run the same search, one with a reader and one with a check
 * for existence. TextsIn lists the packaged folder alone, while LoadAllTexts loads each of those
 * names through the full search. An added folder can therefore replace a text there, but not bring
 * in a new name.
 */
#include "engine/resources/Resources.h"

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"

namespace merivo {

namespace {

class PackagedFiles : public AssetSource {
public:
    std::optional<std::string> Read(const std::string& path, const std::vector<std::string>& endings) override {
        return Find(path, endings, &Files::Read);
    }
    bool Has(const std::string& path, const std::vector<std::string>& endings) override {
        return Find(path, endings, &Files::Exists);
    }
    /// What `take` makes of the first file that it wants.
    template <class Result>
    Result Find(const std::string& path, const std::vector<std::string>& endings, Result (*take)(const std::string&)) {
        // The index one past the last added folder stands for the package. Folders are the outer
        // loop, so `x.txt` in an added folder wins over `x.json` in the package, though `.json` is
        // the earlier ending.
        for (size_t i = 0; i <= folders.size(); i++)
            for (auto& ending : endings)
                if (auto file = Files::Join(i < folders.size() ? folders[i] : Files::PackagedFolder(), path + ending))
                    if (auto result = take(*file)) return result;
        return {};
    }
    std::vector<std::string> folders; ///< those added last come first
};
PerRun<PackagedFiles> package;

}

AssetSource& Resources::Package() { return *package; }

// Put in front, so the folder added last is searched first.
void Resources::AddFolder(std::string folder) { package->folders.insert(package->folders.begin(), std::move(folder)); }

static const std::vector<std::string> TextEndings{".json", ".txt", ".xml", ".css", ".csv", ".html"};

std::optional<std::string> Resources::LoadText(std::string_view path) {
    return package->Read(std::string(path), TextEndings);
}

bool Resources::HasText(std::string_view path) { return package->Has(std::string(path), TextEndings); }

std::vector<std::string> Resources::TextsIn(const std::string& folder) {
    std::vector<std::string> names;
    std::string_view inside = folder;
    if (inside.ends_with('/')) inside.remove_suffix(1); // `Join` takes names of files
    auto path = Files::Join(Files::PackagedFolder(), inside);
    if (!path) return names;
    // None of the endings is the tail of another, so a file gives at most one name: `a.json`
    // becomes `a`, and `a.png` is left out.
    for (auto& name : Files::List(*path))
        for (auto& ending : TextEndings)
            if (name.ends_with(ending)) names.push_back(name.substr(0, name.size() - ending.size()));
    return names;
}

std::vector<std::string> Resources::LoadAllTexts(const std::string& folder) {
    std::vector<std::string> texts;
    for (auto& name : TextsIn(folder))
        if (auto text = LoadText(folder + "/" + name)) texts.push_back(*std::move(text));
    return texts;
}

Ref<AsyncOperation> Resources::UnloadUnused() {
    return New<LaterCall>([] { package->UnloadUnused(); });
}

}
