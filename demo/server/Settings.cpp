#include "Settings.h"

#include "Files.h"
#include "Secrets.h"

namespace demo {

Settings::Settings(std::filesystem::path path, const std::string& address)
    : file(std::move(path)), values(std::filesystem::exists(file) ? Json::parse(ReadFile(file)) : Json::object()) {
    values["apiHost"] = address;
    values["contentRoot"] = address + "/content";
    values["eventEndpoint"] = address + "/prod/scheduleevent";
    values["directory"] = address + "/directory/";
    values["redirectAddress"] = address + "/api/redirect";
    if (!values.contains("apiToken")) values["apiToken"] = RandomText(64);
    if (!values.contains("eventKey")) values["eventKey"] = RandomText(40);
}

std::string Settings::Password(const std::string& username) const {
    return values.value("passwords", Json::object()).value(username, "");
}

void Settings::SetPassword(const std::string& username, const std::string& password) {
    values["passwords"][username] = password;
}

void Settings::Save() const { WritePrivateFile(file, values.dump(2) + "\n"); }

}
