#include "services/backend/Api.h"

#include <ranges>

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/backend/ApiEnvironment.h"
#include "services/backend/ApiTokens.h"
#include "services/backend/Crypto.h"
#include "services/config/DeveloperSettings.h"

namespace merivo {

/// How long after a request without an answer others aren't waited for either. The backend is asked for its health
/// again within that time.
static constexpr double SilenceLasts = 60;

static PerRun<API::Session> session;
static PerRun<std::optional<double>> lastSilence;

void API::TakeNotice(const HttpRequest& ended) {
    if (ended.IsNetworkError()) TakeSilence();
    else lastSilence->reset();
}

void API::TakeSilence() { *lastSilence = Clock::RealTime(); }

bool API::IsSilent() { return *lastSilence && Clock::RealTime() - **lastSilence < SilenceLasts; }

const API::Session& API::CurrentSession() { return *session; }
const std::string& ApiRequestDefinition::AccessToken() const { return session->accessToken; }
void API::SetSession(Session value) { *session = std::move(value); }

void DefaultResponse::Describe(TypeBuilder<DefaultResponse>& type) { type.Field("message", &DefaultResponse::message); }

BackendEnvironment API::Environment() { return ApiEnvironment::Current(); }

Promise<> API::SetEnvironment(BackendEnvironment environment) {
    ApiEnvironment::SetCurrent(environment);
    return Promise<>::Resolved();
}

const std::string& API::Token() { return ApiTokens::GetTokenForCurrentPlatform(); }

std::string API::GetUrl(const std::string& apiVersion) { return ApiEnvironment::BaseUrl() + "/v" + apiVersion; }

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
        if (!value.empty()) lines.push_back("--header '" + name + ": " + value + "'");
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

Ref<HttpRequest> Build(const Ref<ApiRequestDefinition>& definition) {
    const ApiRequestPath& path = definition->Path();
    std::string apiToken = path.RequiresApiToken() ? API::Token() : "";
    const std::string& accessToken = definition->AccessToken();
    // "<-" begins the note that stands where nobody has filled a token in.
    if (path.RequiresApiToken() && (apiToken.empty() || apiToken.starts_with("<-")))
        throw MissingApiTokenException(definition);
    if (path.RequiresAuthorization() && accessToken.empty()) throw NoAccessTokenException(definition);

    std::string base = path.baseUrlOverride.empty() ? API::GetUrl(path.apiVersion) : path.baseUrlOverride;
    auto request = New<HttpRequest>(NameOf(path.httpMethod), base + definition->GetPopulatedRequestUrl());
    std::string body = path.httpMethod == HttpMethod::Get ? "" : definition->GetRequestBody();
    if (!body.empty() && body != "{}") request->SetUpload(body, path.contentTypeHeader);

    if (path.RequiresApiToken()) request->SetHeader("API-Token", apiToken);
    if (path.RequiresAuthorization()) request->SetHeader("Authorization", "Bearer " + accessToken);
    if (!path.acceptHeader.empty()) request->SetHeader("Accept", path.acceptHeader);
    request->SetHeader("Content-Type", path.contentTypeHeader);
    LogAsCurl(path, *request, body);
    return request;
}

}

Promise<Ref<HttpRequest>> API::Send(const Ref<ApiRequestDefinition>& definition, Ref<HttpRequest>& request,
                                    int timeout) {
    request = nullptr;
    auto settings = Settings::TryGet<DeveloperSettings>();
    if (settings && settings->simulateNoInternetConnectivity)
        return Promise<Ref<HttpRequest>>::Rejected(InvalidOperationException(
            "Could not connect to internet because Developer settings is set to simulate no connection!"));

    try {
        request = Build(definition);
    } catch (const ApiRequestException&) {
        return Promise<Ref<HttpRequest>>::Rejected(std::current_exception());
    }
    request->SetTimeout(timeout);
    request->SetInBackground(!definition->IsAwaited());

    request->Completed().AddListener([](const Ref<HttpRequest>& ended) { TakeNotice(*ended); });
    const std::string& name = definition->GetType().Name();
    Promise<Ref<HttpRequest>> answered(name);
    WebRequestPromiseExtensions::Promise(request)
        .SetName(name + "-WebRequest")
        .Then(
            [answered, definition](const Ref<HttpRequest>& done) {
                // A redirect that leads nowhere is the answer of somebody else: nothing was taken.
                if (done->Status() < 300) answered.Resolve(done);
                else answered.Reject(ApiRequestException(DescribeFailure(*done), definition, done));
            },
            [answered, definition, request = request](const std::exception_ptr& failure) {
                const ApiRequestPath& path = definition->Path();
                if (request->Status() == 401 && path.RequiresApiToken() && !path.RequiresAuthorization())
                    answered.Reject(InvalidApiTokenException(definition, request));
                else answered.Reject(ApiRequestException(MessageOf(failure), definition, request));
            });
    return answered;
}

bool API::MayTryAgain(const std::exception_ptr& failure, int attemptsLeft) {
    if (HandleAs<ApiRequestException>(failure, [](auto&) {})) return false;
    Console::Warning("Request failed (will retry " + std::to_string(attemptsLeft) +
                     " more times): " + TypeNameOf(failure) + ": " + MessageOf(failure));
    return attemptsLeft > 0;
}

/// "/" becomes a black square, as in the names of copies that earlier versions left.
std::optional<std::string> API::RequestCache::FileOf(const ApiRequestDefinition& definition) {
    std::string name;
    for (char c : definition.GetPopulatedRequestUrl())
        if (c == '/') name += "\u25A0";
        else name += c;
    std::string folder =
        definition.Path().RequiresAuthorization() ? session->cacheFolder : Files::DataFolder() + "/Cache";
    if (folder.empty()) return {};
    return folder + "/ApiRequests/" + Crypto::ComputeSHA256Hash(name) + ".json";
}

std::optional<std::string> API::RequestCache::LoadText(const std::string& file) { return Files::Read(file); }

void API::RequestCache::Save(const std::string& file, const std::string& json) {
    // Most answers are as they were, and each wait for the disk is one of the learner, who wants to see the menu.
    if (Files::Read(file) != json) Files::Write(file, json);
}

void API::RequestCache::ReportBroken(const ApiRequestDefinition& definition) {
    Console::Error("Cached response invalid or corrupt'" + definition.GetPopulatedRequestUrl() + "'");
}

}
