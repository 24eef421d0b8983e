#pragma once

#include <filesystem>
#include <nlohmann/json.hpp>
#include <string>

namespace demo {

using Json = nlohmann::ordered_json;

/// `settings.json` in the state folder: the addresses and secrets that the app needs to talk to this server. They are
/// made at the first start and stay the same, apart from the addresses, which follow the port.
class Settings {
public:
    Settings(std::filesystem::path file, const std::string& address);

    const std::string& ApiToken() const { return apiToken; }
    const std::string& EventKey() const { return eventKey; }

private:
    std::string apiToken;
    std::string eventKey;
};

}
