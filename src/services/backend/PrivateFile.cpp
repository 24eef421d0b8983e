#include "services/backend/PrivateFile.h"

#include "engine/core/Exceptions.h"
#include "engine/files/Entries.h"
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

static std::optional<std::string> Open(const std::string& sealed, const DeploymentSettings& keys) {
    try {
        return Crypto::SimpleDecrypt(sealed, keys.fileCipherKey, keys.fileSignatureKey);
    } catch (const Exception&) {
        return {}; // no Base64, or an empty file: as broken as one with a wrong signature
    }
}

bool PrivateFile::WriteAll(const std::string& path, std::span<const std::string> texts) {
    auto keys = Keys();
    if (!keys) return false;
    std::vector<std::string> sealed;
    for (auto& text : texts) sealed.push_back(Crypto::SimpleEncrypt(text, keys->fileCipherKey, keys->fileSignatureKey));
    return Files::Write(path, Entries::Write(sealed));
}

std::optional<std::string> PrivateFile::Read(const std::string& path) {
    auto texts = ReadAll(path);
    return !texts || texts->empty() ? std::nullopt : std::optional(std::move(texts->front()));
}

std::optional<std::vector<std::string>> PrivateFile::ReadAll(const std::string& path) {
    std::vector<std::string> texts;
    if (!Files::Exists(path)) return texts;
    auto content = Files::Read(path);
    if (!content) return {};
    auto keys = Keys();
    if (!keys) return {};
    // Earlier versions wrote a single text.
    auto entries = Entries::Read(*content).value_or(Entries{{*content}, 0, false});
    size_t lost = entries.lost;
    for (auto& sealed : entries.texts)
        if (auto text = Open(sealed, *keys)) texts.push_back(*std::move(text));
        else lost++;
    if (texts.empty()) {
        SetAside(path, "it is damaged, or was written with other keys.");
        return texts;
    }
    if (lost > 0) {
        Console::Error(std::to_string(lost) + " of " + std::to_string(lost + texts.size()) + " entries of " + path +
                       " are damaged. The file is kept as .broken");
        Files::Write(path + ".broken", *content);
    }
    if (lost > 0 || entries.isDamaged) WriteAll(path, texts);
    return texts;
}

void PrivateFile::SetAside(const std::string& path, const std::string& problem) {
    Console::Error("Can't open " + path + ": " + problem + " It is kept as .broken");
    Files::Replace(path + ".broken", path);
}

}
