#include "Settings.h"

#include "Files.h"
#include "Secrets.h"

namespace demo {

Settings::Settings(std::filesystem::path file, const std::string& address) {
    Json values = std::filesystem::exists(file) ? Json::parse(ReadFile(file)) : Json::object();
    apiToken = values.value("apiToken", RandomText(64));
    eventKey = values.value("eventKey", RandomText(40));
    values["apiHost"] = address;
    values["contentRoot"] = address + "/content";
    values["eventEndpoint"] = address + "/prod/scheduleevent";
    values["apiToken"] = apiToken;
    values["eventKey"] = eventKey;
    WritePrivateFile(file, values.dump(2) + "\n");
}

}
