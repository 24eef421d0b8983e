/*
 * Keeps all settings in one JSON object, read from the file when the object is built. Addresses
 * are then set anew and missing secrets are made up, but only in memory: nothing reaches the disk
 * until Save, which writes the file itself and the copies that the app reads.
 */
#include "Settings.h"

#include "Files.h"
#include "Secrets.h"

namespace demo {

/// All are texts, but for the passwords, which are texts by learner.
static Json Read(const std::filesystem::path& file) {
    // No file is the normal case at a first start; the constructor fills the empty object.
    if (!std::filesystem::exists(file)) return Json::object();
    try {
        Json values = Json::parse(ReadFile(file));
        // The results of these conversions are dropped. They are there to throw if a value has the
        // wrong type, so that the getters can rely on texts. The passwords are extracted first
        // because they are an object, which the loop would reject.
        auto texts = values.get<std::map<std::string, Json>>();
        if (texts.contains("passwords")) texts.extract("passwords").mapped().get<std::map<std::string, std::string>>();
        for (auto& [name, text] : texts) text.get<std::string>();
        return values;
    } catch (const Json::exception& problem) {
        // The start goes on with no values, so all secrets are made anew and apps with the old
        // ones no longer match.
        SetAside(file, problem.what());
        return Json::object();
    }
}

// Read uses the member `file`, since the parameter has been moved from; so `file` must be declared
// before `values`.
Settings::Settings(std::filesystem::path path, const std::string& address) : file(std::move(path)), values(Read(file)) {
    values["apiHost"] = address;
    values["contentRoot"] = address + "/content";
    values["eventEndpoint"] = address + "/prod/scheduleevent";
    values["directory"] = address + "/directory/";
    values["redirectAddress"] = address + "/api/redirect";
    // Only fills gaps: a secret that the file already has stays, and removing one there renews
    // just that one at the next start.
    for (auto [secret, length] : {std::pair("apiToken", 64),
                                  {"eventKey", 40},
                                  {"fileCipherKey", 32},
                                  {"fileSignatureKey", 32},
                                  {"userHashSalt", 25}})
        if (!values.contains(secret)) values[secret] = RandomText(length);
}

std::string Settings::Password(const std::string& username) const {
    // Gives an empty text both when there are no passwords at all and when this learner has none.
    return values.value("passwords", Json::object()).value(username, "");
}

void Settings::SetPassword(const std::string& username, const std::string& password) {
    // Creates the "passwords" object on first use.
    values["passwords"][username] = password;
}

void Settings::Save() const {
    WritePrivateFile(file, values.dump(2) + "\n");

    // The same for the app, which reads them like packaged files.
    std::filesystem::path folder = file.parent_path() / "Config";
    // Does nothing if the folder is there already.
    std::filesystem::create_directories(folder);
    WritePrivateFile(folder / "api_tokens.json", Json{{"ANDROID", values["apiToken"]}}.dump());
    std::string address = values["apiHost"];
    Json deployment = {
        {"stagingApiHost", address},
        {"productionApiHost", address},
        {"qaApiHost", address},
        {"contentRoot", values["contentRoot"]},
        {"eventHost", address},
        {"termsOfServiceUrl", address + "/read/terms"},
        {"timeServerUrl", address + "/pages/terms.txt"},
        {"privacyPolicyUrl", address + "/read/privacy"},
    };
    deployment.update({{"loginUrl", address + "/login"},
                       {"stagingLoginUrl", address + "/login"},
                       {"directoryUrl", address + "/directory"},
                       {"signInRedirectUrl", values["redirectAddress"]}});
    // Copied under the same names, so they match what this server uses. The API token isn't among
    // them; it has its own file above.
    for (auto key : {"eventKey", "fileCipherKey", "fileSignatureKey", "userHashSalt"}) deployment[key] = values[key];
    WritePrivateFile(folder / "DeploymentSettings.json", deployment.dump(2) + "\n");

    Json learners = Json::array();
    // Kept in a variable because items() only refers to the object, and a temporary could be gone
    // before the loop runs.
    const Json passwords = values.value("passwords", Json::object());
    // Turns the object into a list: {"ann": "x"} becomes [{"username": "ann", "password": "x"}].
    for (auto& [name, password] : passwords.items()) learners.push_back({{"username", name}, {"password", password}});
    WritePrivateFile(folder / "DemoLearners.json", Json{{"learners", learners}}.dump(2) + "\n");
}

}
