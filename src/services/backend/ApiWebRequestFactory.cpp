#include "services/backend/ApiWebRequestFactory.h"

#include <ranges>

#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/ApiRequestException.h"

namespace merivo {

namespace {

const char* NameOf(HttpMethod method) {
    static constexpr const char* names[] = {"CREATE", "GET", "POST", "PUT", "PATCH", "DELETE"};
    return names[static_cast<int>(method)];
}

/// The body with its secrets as "***". Each of its members begins a line, two blanks in.
std::string WithoutSecrets(const std::string& body) {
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

/// Writes the request so that it can be sent again from a shell, but for the tokens.
void LogAsCurl(const ApiRequestPath& path, const HttpRequest& request, const std::string& body) {
    std::vector<std::string> lines{"curl --request " + request.Method() + " '" + request.Url() + "'"};
    auto header = [&](const std::string& name, const std::string& value) {
        if (!IsNullOrWhiteSpace(value)) lines.push_back("--header '" + name + ": " + value + "'");
    };
    header("Accept", path.acceptHeader);
    header("Content-Type", path.contentTypeHeader);
    if (path.RequiresApiToken()) header("API-Token", "***");
    if (path.RequiresAuthorization()) header("Authorization", "***");
    if (path.httpMethod != HttpMethod::Get && !body.empty())
        lines.push_back("--data-raw '" + WithoutSecrets(body) + "'");

    std::string text = lines.front();
    for (size_t i = 1; i < lines.size(); i++) text += " \\\n" + lines[i];
    Console::Log(text);
}

}

ApiWebRequestFactory::ApiWebRequestFactory(std::string baseUrl, TokenSource apiTokenSource,
                                           TokenSource accessTokenSource, Ref<IWebRequestModifier> modifier)
    : baseUrl(std::move(baseUrl)),
      apiTokenSource(std::move(apiTokenSource)),
      accessTokenSource(std::move(accessTokenSource)),
      modifier(std::move(modifier)) {}

Ref<HttpRequest> ApiWebRequestFactory::BuildRequest(const Ref<ApiRequestDefinition>& definition) const {
    const ApiRequestPath& path = definition->Path();
    std::string apiToken = path.RequiresApiToken() ? apiTokenSource() : "";
    std::string accessToken = definition->OwnAccessToken();
    if (accessToken.empty()) accessToken = accessTokenSource();
    // "<-" begins the note that stands where nobody has filled a token in.
    if (path.RequiresApiToken() && (apiToken.empty() || apiToken.starts_with("<-")))
        throw MissingApiTokenException(definition);
    if (path.RequiresAuthorization() && accessToken.empty()) throw NoAccessTokenException(definition);

    const std::string& base = IsNullOrWhiteSpace(path.baseUrlOverride) ? baseUrl : path.baseUrlOverride;
    auto request = New<HttpRequest>(NameOf(path.httpMethod), base + definition->GetPopulatedRequestUrl());
    std::string body = path.httpMethod == HttpMethod::Get ? "" : definition->GetRequestBody();
    if (!body.empty() && body != "{}") request->SetUpload(body, path.contentTypeHeader);
    if (modifier) {
        modifier->ModifyRequest(*definition, *request);
        if (!request->IsModifiable())
            throw InvalidOperationException("A IWebRequestModifier may only modify a request before it is sent.");
    }

    if (path.RequiresApiToken()) request->SetHeader("API-Token", apiToken);
    if (path.RequiresAuthorization()) request->SetHeader("Authorization", "Bearer " + accessToken);
    if (!IsNullOrWhiteSpace(path.acceptHeader)) request->SetHeader("Accept", path.acceptHeader);
    request->SetHeader("Content-Type", path.contentTypeHeader);
    LogAsCurl(path, *request, body);
    return request;
}

}
