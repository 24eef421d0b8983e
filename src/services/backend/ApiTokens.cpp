/*
 * Finds the token for the backend, first in the launch argument and then in the packaged file.
 * Both are read when first needed and kept in the shared tokens; a source that gave nothing is
 * read again at the next call.
 */
#include "services/backend/ApiTokens.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "engine/resources/Resources.h"
#include "services/config/AppArgs.h"

namespace merivo {

namespace {

struct Tokens {
    std::string fromLaunch;
    std::map<std::string, std::string> byPlatform;
};
PerRun<Tokens> tokens;

void FindLaunchArgument() {
    tokens->fromLaunch = AppArgs::TryGet("apiToken").value_or("");
    // Only the length goes to the log. An odd length brings a warning, but the token is used all
    // the same.
    size_t length = tokens->fromLaunch.size();
    if (length != 0 && length != 64)
        Console::Warning("Supplied API-Token has unexpected length: " + std::to_string(length));
}

void LoadPackaged() {
    constexpr const char* path = "Config/api_tokens";
    auto json = Resources::LoadText(path);
    if (!json) return Console::Error(std::string("ApiTokens: No file found at ") + path + " please go fetch one...");
    // If no map comes out, byPlatform stays empty and the lookup in GetTokenForCurrentPlatform
    // throws.
    if (auto read = JsonConverter::Deserialize<std::map<std::string, std::string>>(*json)) tokens->byPlatform = *read;
}

}

// False until GetTokenForCurrentPlatform has run, since that call is what reads the launch
// argument.
bool ApiTokens::IsFromLaunch() { return !tokens->fromLaunch.empty(); }

const std::string& ApiTokens::GetTokenForCurrentPlatform() {
    if (tokens->fromLaunch.empty()) FindLaunchArgument();
    if (!tokens->fromLaunch.empty()) return tokens->fromLaunch;
    if (tokens->byPlatform.empty()) LoadPackaged();
    auto token = tokens->byPlatform.find("ANDROID");
    if (token == tokens->byPlatform.end())
        throw Exception("The tokens file does not contain a token for the current platform, ANDROID");
    return token->second;
}

}
