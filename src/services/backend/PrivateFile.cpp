#include "services/backend/PrivateFile.h"

#include "engine/core/Exceptions.h"
#include "engine/files/Entries.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "services/backend/Crypto.h"
#include "services/config/DeploymentSettings.h"

namespace merivo {

static bool HasKeys() {
    auto settings = Settings::TryGet<DeploymentSettings>();
    auto isKey = [](const std::string& key) { return 8 * key.size() == Crypto::KeyBitSize; };
    if (settings && isKey(settings->fileCipherKey) && isKey(settings->fileSignatureKey)) return true;
    Console::Error("DeploymentSettings has no keys for private files.");
    return false;
}

std::string PrivateFile::Encrypt(const std::string& clearText) {
    if (clearText.empty()) return {};
    auto& keys = Settings::Get<DeploymentSettings>();
    return Crypto::SimpleEncrypt(clearText, keys.fileCipherKey, keys.fileSignatureKey);
}

std::optional<std::string> PrivateFile::Decrypt(const std::string& cypherText) {
    if (cypherText.empty()) return "";
    auto& keys = Settings::Get<DeploymentSettings>();
    return Crypto::SimpleDecrypt(cypherText, keys.fileCipherKey, keys.fileSignatureKey);
}

static std::optional<std::string> Open(const std::string& sealed) {
    if (sealed.empty()) return {}; // cut off while it was written
    try {
        return PrivateFile::Decrypt(sealed);
    } catch (const Exception&) {
        return {}; // no Base64: as broken as one with a wrong signature
    }
}

bool PrivateFile::Write(const std::string& path, const std::string& text) {
    return HasKeys() && Files::Write(path, Encrypt(text));
}

bool PrivateFile::WriteAll(const std::string& path, std::span<const std::string> texts) {
    if (!HasKeys()) return false;
    std::vector<std::string> sealed;
    for (auto& text : texts) sealed.push_back(Encrypt(text));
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
    if (!HasKeys()) return {};
    // A single text may stand there alone.
    auto entries = Entries::Read(*content).value_or(Entries{{*content}, 0, false});
    size_t lost = entries.lost;
    for (auto& sealed : entries.texts)
        if (auto text = Open(sealed)) texts.push_back(*std::move(text));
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
