#pragma once

#include "engine/resources/AssetSource.h"
#include "engine/time/AsyncOperation.h"

namespace merivo {

/// What came with the app, by path without file ending: `Templates/UI/PromptPanel`, `Config/ProjectSettings`.
/// What is missing is none.
class Resources {
public:
    template <class T>
    static Ref<T> Load(std::string_view path) {
        return Package().Load<T>(path);
    }
    static std::optional<std::string> LoadText(std::string_view path);
    static bool HasText(std::string_view path);
    /// Of all text files that lie in a folder, by their names.
    static std::vector<std::string> LoadAllTexts(const std::string& folder);
    /// The names of those files, without their endings.
    static std::vector<std::string> TextsIn(const std::string& folder);
    static AssetSource& Package();
    /// Files in this folder come before those of the package: the settings of one installation, for example.
    static void AddFolder(std::string folder);

    /// Forgets what nobody else holds.
    static Ref<AsyncOperation> UnloadUnused();
};

}
