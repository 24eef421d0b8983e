#include "services/backend/ApiRequestCurlLogger.h"

#include <ranges>

#include "engine/http/HttpRequest.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/ApiRequestDefinition.h"

namespace merivo {

/// The body with its secrets as "***". Each of its members begins a line, two blanks in.
static std::string WithoutSecrets(const std::string& body) {
    static constexpr std::string_view secrets[] = {"password", "password_confirmation", "reset_password_token", "token",
                                                   "code",     "authorization_code"};
    const std::string start = "  \"";
    std::string text;
    bool isSecret = false;
    for (auto part : std::views::split(body, '\n')) {
        std::string line(part.begin(), part.end());
        if (line.starts_with(start)) {
            const std::string name = line.substr(start.size(), line.find('"', start.size()) - start.size());
            isSecret = std::ranges::count(secrets, name) > 0;
            if (isSecret) line = start + name + "\": \"***\"" + (line.ends_with(',') ? "," : "");
        } else if (isSecret && line.starts_with("  ")) {
            continue; // it goes on
        }
        text += (text.empty() ? "" : "\n") + line;
    }
    return text;
}

void ApiRequestCurlLogger::Log(const ApiRequestDefinition& definition, const HttpRequest& request,
                               const std::string& url) {
    std::vector<std::string> lines{"curl --request " + request.Method() + " '" + url + "'"};
    auto header = [&](const std::string& name, const std::string& value) {
        if (!IsNullOrWhiteSpace(value)) lines.push_back("--header '" + name + ": " + value + "'");
    };
    header("Accept", definition.AcceptHeader());
    header("Content-Type", definition.ContentTypeHeader());
    if (definition.RequiresApiToken()) header("API-Token", "***");
    if (definition.RequiresAuthorization()) header("Authorization", "***");
    const std::string body = definition.GetHttpMethod() != HttpMethod::Get ? definition.GetRequestBody() : "";
    if (!IsNullOrWhiteSpace(body)) lines.push_back("--data-raw '" + WithoutSecrets(body) + "'");

    std::string text = lines.front();
    for (size_t i = 1; i < lines.size(); i++) text += " \\\n" + lines[i];
    Console::Log(text);
}

}
