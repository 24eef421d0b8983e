/*
 * Logs a request as a curl command, one option to a line. Method and address come from the
 * arguments as they are, the headers and body from the definition. Tokens appear as "***", and the
 * body passes through a small scanner that masks members by name while it keeps the layout of the
 * rest.
 */
#include "services/backend/ApiRequestCurlLogger.h"

#include <algorithm>

#include "engine/http/HttpRequest.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/ApiRequestDefinition.h"

namespace merivo {

/// The body with the secrets among its members as "***", however it is laid out.
static std::string WithoutSecrets(std::string_view body) {
    static constexpr std::string_view secrets[] = {"password", "password_confirmation", "reset_password_token", "token",
                                                   "code",     "authorization_code"};
    std::string text;
    std::string_view name;
    // 1 directly inside the outermost object or array. Closing brackets lower it before the check
    // for a value's end, opening ones raise it after the copy.
    int depth = 0;
    bool isSecret = false;
    for (size_t at = 0, end; at < body.size(); at = end) {
        end = at + 1;
        // A quoted string is taken as one part, so commas, colons and brackets inside it don't
        // count. An escape skips two characters, which may overshoot the end; the `min` brings
        // that back.
        if (body[at] == '"') {
            while (end < body.size() && body[end] != '"') end += body[end] == '\\' ? 2 : 1;
            end = std::min(end + 1, body.size());
        }
        const std::string_view part = body.substr(at, end - at);
        if (part == "}" || part == "]") depth--;
        // A masked value may be an array or object itself: its inner commas lie at depth 2 or more
        // and don't end it.
        if (isSecret && (depth == 0 || (depth == 1 && part == ","))) {
            // Keeps the white space between the value and what ends it: {"code": "12" } becomes
            // {"code": "***" }.
            const size_t valueEnd = body.find_last_not_of(" \t\r\n", at - 1) + 1;
            text += body.substr(valueEnd, at - valueEnd);
            isSecret = false;
        }
        if (!isSecret) text += part;
        if (part == "{" || part == "[") depth++;
        if (depth != 1 || isSecret) continue;
        // String values land here too, but a colon follows only a member's name, so `name` is
        // right when it is compared.
        if (part.front() == '"') name = part.substr(1, part.size() - 2);
        isSecret = part == ":" && std::ranges::count(secrets, name) > 0;
        if (isSecret) text += " \"***\"";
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
