#include "services/backend/PrivateFile.h"

#include "engine/core/Exceptions.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "services/backend/Crypto.h"
#include "services/config/DeploymentSettings.h"

namespace merivo {

static Ref<DeploymentSettings> Keys() {
    auto settings = Settings::TryGet<DeploymentSettings>();
    auto isKey = [](const std::string& key) { return key.size() == Crypto::KeyLength; };
    if (settings && isKey(settings->fileCipherKey) && isKey(settings->fileSignatureKey)) return settings;
    Console::Error("DeploymentSettings has no keys for private files.");
    return {};
}

bool PrivateFile::Write(const std::string& path, std::string_view text) {
    auto keys = Keys();
    return keys && Files::Write(path, Crypto::SimpleEncrypt(text, keys->fileCipherKey, keys->fileSignatureKey));
}

std::optional<std::string> PrivateFile::Read(const std::string& path) {
    if (!Files::Exists(path)) return {};
    auto sealed = Files::Read(path);
    auto keys = Keys();
    try {
        auto text = sealed && keys ? Crypto::SimpleDecrypt(*sealed, keys->fileCipherKey, keys->fileSignatureKey)
                                   : std::optional<std::string>();
        if (text) return text;
    } catch (const Exception&) {
        // No Base64, or an empty file: as broken as one with a wrong signature.
    }
    SetAside(path, "it is damaged, or was written with other keys.");
    return {};
}

void PrivateFile::SetAside(const std::string& path, const std::string& problem) {
    Console::Error("Can't open " + path + ": " + problem + " It is kept as .broken");
    Files::Replace(path + ".broken", path);
}

}
