/*
 * Sends requests to the backend and keeps what is shared between them: the session, when the
 * network last failed to answer, and where copies of responses lie on the disk.
 * ApiRequestUtility::Send has a factory build the request, reports its end to TakeNotice and
 * passes the outcome on as a promise. ExpectRetry sorts the failures for whoever tries again.
 * RequestCache turns a definition into a file name, which its other methods then read or write.
 */
#include "services/backend/Api.h"

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "engine/time/Clock.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/backend/ApiEnvironment.h"
#include "services/backend/ApiTokens.h"
#include "services/backend/ApiWebRequestFactory.h"
#include "services/backend/Crypto.h"
#include "services/config/DeveloperSettings.h"

namespace merivo {

/// How long after a request without an answer others aren't waited for either. The backend is asked for its health
/// again within that time.
static constexpr double SilenceLasts = 60;

static PerRun<API::Session> session;
// Has a value from a network error until a request ends without one.
static PerRun<std::optional<double>> lastSilence;

// Any end without a network error counts as an answer, whatever its status: a 500 ends the
// silence, too.
void API::TakeNotice(const HttpRequest& ended) {
    if (ended.IsNetworkError()) TakeSilence();
    else lastSilence->reset();
}

void API::TakeSilence() { *lastSilence = Clock::RealTime(); }

// A silence noted at 100 holds while the clock is below 160. After that the old time stays stored
// but no longer counts.
bool API::IsSilent() { return *lastSilence && Clock::RealTime() - **lastSilence < SilenceLasts; }

const API::Session& API::CurrentSession() { return *session; }
void API::SetSession(Session value) { *session = std::move(value); }

void ResponseHelper::Default::Describe(TypeBuilder<Default>& type) { type.Field("message", &Default::message); }

const ResponseHelper::Default& ResponseHelper::Default::Empty() {
    static const Default empty;
    return empty;
}

void ResponseHelper::Error::Describe(TypeBuilder<Error>& type) {
    type.Field("success", &Error::success).Field("status", &Error::status).Field("message", &Error::message);
}

std::string ResponseHelper::Error::ToText() const {
    return "Success: " + Value(success).ToText() + " | Status: " + status + " | Message: " + message;
}

BackendEnvironment API::Environment() { return ApiEnvironment::Current(); }

// The switch is done when this returns; the promise is resolved already.
Promise<> API::SetEnvironment(BackendEnvironment environment) {
    ApiEnvironment::SetCurrent(environment);
    return Promise<>::Resolved();
}

const std::string& API::Token() { return ApiTokens::GetTokenForCurrentPlatform(); }

std::string API::GetUrl(const std::string& apiVersion) { return ApiEnvironment::BaseUrl() + "/v" + apiVersion; }

ApiWebRequestFactory API::GetRequestFactory(const std::string& apiVersion) {
    // The factory gets the functions and not their results, so no token is read here.
    return {GetUrl(apiVersion), &API::GetApiToken, &API::GetAccessToken};
}

std::string ApiRequestUtility::AccessToken() { return API::GetAccessToken(); }

Promise<Ref<HttpRequest>> ApiRequestUtility::Send(const ApiWebRequestFactory& factory,
                                                  const Ref<ApiRequestDefinition>& definition,
                                                  Ref<HttpRequest>& request, int timeout) {
    // The caller's variable stays null when the promise is rejected before there is a request, as
    // with the simulated loss of connection.
    request = nullptr;
    auto settings = Settings::TryGet<DeveloperSettings>();
    if (settings && settings->SimulateNoInternetConnection())
        return Promise<Ref<HttpRequest>>::Rejected(InvalidOperationException(
            "Could not connect to internet because Developer settings is set to simulate no connection!"));

    // Only an ApiRequestException becomes a rejected promise; any other exception leaves Send
    // directly.
    try {
        request = factory.BuildRequest(definition);
    } catch (const ApiRequestException&) {
        return Promise<Ref<HttpRequest>>::Rejected(std::current_exception());
    }
    request->SetTimeout(timeout);
    request->SetInBackground(!definition->IsAwaited());

    // Attached before the request is turned into a promise, so that the listener is in place when
    // it ends.
    request->Completed().AddListener([](const Ref<HttpRequest>& ended) { API::TakeNotice(*ended); });
    const std::string& name = definition->GetType().Name();
    // Apart from the request's own promise, as an end that is fine there can be a failure here:
    // 200 resolves it, 302 rejects it.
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
                // A 401 can be blamed on the API token only if nothing else was asked for. Where
                // authorization is required as well, that may be what was refused, and it stays a
                // plain ApiRequestException.
                const bool needsNobody = definition->RequiresApiToken() && !definition->RequiresAuthorization();
                if (request->Status() == 401 && needsNobody)
                    answered.Reject(InvalidApiTokenException(definition, request));
                else answered.Reject(ApiRequestException(MessageOf(failure), definition, request));
            });
    return answered;
}

void API::ExpectRetry(const std::exception_ptr& failure, int attemptsLeft) {
    // The empty handler serves as a test of the type. An ApiRequestException is thrown on and so
    // ends the attempts; after other failures this logs and returns, and the caller can go on.
    if (HandleAs<ApiRequestException>(failure, [](auto&) {})) std::rethrow_exception(failure);
    Console::Warning("Request failed (will retry " + std::to_string(attemptsLeft) +
                     " more times): " + TypeNameOf(failure) + ": " + MessageOf(failure));
}

/// "/" becomes a black square, as in the names of copies that earlier versions left.
std::string API::RequestCache::ConvertUrlToFilename(std::string_view url) {
    // The base is cut off in whatever case it is written; a url that doesn't begin with it is kept
    // whole. A rest of "/a/b" becomes "■a■b" before it is hashed. Changing any of these steps
    // changes the names, and copies already on the disk wouldn't be found.
    const std::string base = GetUrl();
    if (EqualsIgnoringCase(url.substr(0, base.size()), base)) url.remove_prefix(base.size());
    std::string name;
    for (char c : url)
        if (c == '/') name += "\u25A0";
        else name += c;
    return Crypto::ComputeSHA256Hash(name);
}

std::optional<std::string> API::RequestCache::FileOf(const ApiRequestDefinition& definition) {
    std::string folder = definition.RequiresAuthorization() ? session->cacheFolder : Files::DataFolder() + "/Cache";
    // With authorization the folder is the session's. While that is empty there is no place for a
    // copy, and the caller gets no file name.
    if (folder.empty()) return {};
    return folder + "/ApiRequests/" + ConvertUrlToFilename(definition.GetPopulatedRequestUrl()) + ".json";
}

std::optional<std::string> API::RequestCache::LoadText(const std::string& file) { return Files::Read(file); }

void API::RequestCache::CacheResponseToDisk(const std::string& file, const std::string& json) {
    // Most answers are as they were, and each wait for the disk is one of the learner, who wants to see the menu.
    if (Files::Read(file) != json) Files::Write(file, json);
}

void API::RequestCache::ReportBroken(const ApiRequestDefinition& definition) {
    Console::Error("Cached response invalid or corrupt'" + definition.GetPopulatedRequestUrl() + "'");
}

}
