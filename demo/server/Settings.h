#pragma once

#include <filesystem>
#include <string>

#include "Json.h"

namespace demo {

/// `settings.json` in the state folder: the addresses and secrets that the app needs to talk to this server. They are
/// made at the first start and stay the same, apart from the addresses, which follow the port.
class Settings {
public:
    Settings(std::filesystem::path file, const std::string& address);

    std::string ApiToken() const { return values["apiToken"]; }
    std::string EventKey() const { return values["eventKey"]; }
    /// Where the page of a directory leads after a sign-in.
    std::string RedirectAddress() const { return values["redirectAddress"]; }

    /// The password that a learner of the demo started with; empty when there is none.
    std::string Password(const std::string& username) const;
    void SetPassword(const std::string& username, const std::string& password);

    void Save() const;

private:
    std::filesystem::path file;
    Json values;
};

}
