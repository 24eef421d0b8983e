#pragma once

#include "engine/promises/Promise.h"
#include "engine/records/JsonConverter.h"
#include "services/backend/ApiRequestException.h"
#include "services/backend/ApiWebRequestFactory.h"
#include "services/config/ProjectSettings.h"

namespace merivo {

class ApiTokens;
class DataStore;

class MissingResponseHeaderException : public QuorlanException {
    using QuorlanException::QuorlanException;
};

/// For answers that have some of their values in their headers, as JSON. Their records have a function `void
/// ReadHeaders(const HttpRequest& answer)`, which calls this for each.
template <class T>
void ReadResponseHeader(const HttpRequest& answer, const std::string& name, T& value) {
    const std::string text = answer.Header(name);
    if (text.empty()) {
        MissingResponseHeaderException missing("Required response-header '" + name + "' missing from response '" +
                                               answer.Url());
        Console::Exception(std::make_exception_ptr(missing));
        throw missing;
    }
    if (auto read = JsonConverter::Deserialize<T>(text)) value = *std::move(read);
}

template <class T>
struct ApiRequestResponse {
    operator const Found<T>&() const { return response; }
    Found<T> response;        ///< none when the answer was empty
    Ref<HttpRequest> request; ///< none when it came from a cache
};

/// What the backend says when it has nothing to tell.
class ResponseHelper {
public:
    struct Default {
        static void Describe(TypeBuilder<Default>& type);
        /// For an answer without a word.
        static const Default& Empty();
        std::string message;
    };
    struct Error {
        static void Describe(TypeBuilder<Error>& type);
        /// "Success: True | Status: ok | Message: "
        std::string ToText() const;
        bool success = false;
        std::string status, message;
    };
};

/// Sends a request of the backend, and makes its record of the answer.
class ApiRequestUtility {
public:
    /// `sent` is none when there couldn't be any.
    template <class Definition>
    static Promise<ApiRequestResponse<typename Definition::ResponseType>> Request(const ApiWebRequestFactory& factory,
                                                                                  const Ref<Definition>& definition,
                                                                                  Ref<HttpRequest>& sent, int timeout) {
        using T = typename Definition::ResponseType;
        return Send(factory, definition, sent, timeout)
            .Then([definition, learner = AccessToken()](const Ref<HttpRequest>& request) {
                ApiRequestResponse<T> answer{Read<T>(*request), request};
                // What is about a learner comes too late once another one has signed in.
                bool isInTime = !definition->RequiresAuthorization() || learner == AccessToken();
                if (answer.response && isInTime) definition->SetCachedResult(answer.response);
                return answer;
            })
            .SetName(definition->GetType().Name());
    }

private:
    static Promise<Ref<HttpRequest>> Send(const ApiWebRequestFactory& factory,
                                          const Ref<ApiRequestDefinition>& definition, Ref<HttpRequest>& request,
                                          int timeout);
    static std::string AccessToken();

    template <class T>
    static Found<T> Read(const HttpRequest& answer) {
        if constexpr (std::is_same_v<T, ResponseHelper::Default>)
            if (answer.Body().empty()) return ResponseHelper::Default::Empty();
        constexpr bool isUsableInPart = requires { T::IsUsableInPart; };
        auto read =
            JsonConverter::Deserialize<T>(answer.Body(), isUsableInPart ? BadParts::AreLeftOut : BadParts::AreErrors);
        if constexpr (requires { read->ReadHeaders(answer); })
            if (read) read->ReadHeaders(answer);
        return read;
    }
};

/// The client of the learning backend.
///
///     API::Request(New<UserSelfRequest>()).Then(this, [this](const auto& answer) { Show(*answer.response); });
///
/// Failures reject with an `ApiRequestException`; an answer that can't be read with a `JsonException`.
class API {
    template <class Definition>
    using Answer = ApiRequestResponse<typename Definition::ResponseType>;

public:
    using ApiTokens = merivo::ApiTokens;
    using DataStore = merivo::DataStore;
    static constexpr int Version = 1, Timeout = 15;

    static BackendEnvironment Environment();
    /// Resolved at once; the next request goes there.
    static Promise<> SetEnvironment(BackendEnvironment environment);
    /// By which the backend knows the app.
    static const std::string& Token();
    static std::string GetApiToken() { return Token(); }
    /// That of the learner who is signed in; empty when nobody is.
    static std::string GetAccessToken() { return CurrentSession().accessToken; }
    /// Nothing has to be asked before the first request, so this is resolved already.
    static Promise<> Validated() { return Promise<>::Resolved(); }

    /// "https://host/api/v1"
    static std::string GetUrl(const std::string& apiVersion = "1");
    /// For requests to that address.
    static ApiWebRequestFactory GetRequestFactory(const std::string& apiVersion = "1");

    template <class Definition>
    static Promise<Answer<Definition>> Request(const Ref<Definition>& definition, int timeout = Timeout) {
        Ref<HttpRequest> sent;
        return Request(definition, sent, timeout);
    }
    /// For who wants to follow the request: `sent` is none when there couldn't be any.
    template <class Definition>
    static Promise<Answer<Definition>> Request(const Ref<Definition>& definition, Ref<HttpRequest>& sent,
                                               int timeout = Timeout) {
        return ApiRequestUtility::Request(GetRequestFactory(definition->ApiVersion()), definition, sent, timeout);
    }

    /// The remembered answer, without asking again.
    template <class Definition>
    static Promise<Answer<Definition>> RequestOrCached(const Ref<Definition>& definition, int timeout = Timeout) {
        if (auto known = definition->CachedResult())
            return Promise<Answer<Definition>>::Resolved(Answer<Definition>{*known, {}});
        return Request(definition, timeout);
    }

    /// Asks again while the answer can't be read, `attempts` times in all. What the backend refuses, or who can't reach
    /// it, isn't asked again.
    template <class Definition>
    static Promise<Answer<Definition>> RequestRetry(const Ref<Definition>& definition, int attempts,
                                                    const std::exception_ptr& lastFailure = nullptr) {
        if (lastFailure && attempts < 1) return Promise<Answer<Definition>>::Rejected(lastFailure);
        return Request(definition).Catch([=](const std::exception_ptr& failure) {
            ExpectRetry(failure, attempts - 1);
            return RequestRetry(definition, attempts - 1, failure);
        });
    }

    /// Keeps answers on the device, for starts without a network. Those for the learner alone lie with the learner's
    /// files.
    class RequestCache {
    public:
        template <class Definition>
        static Promise<Answer<Definition>> RequestOrCached(const Ref<Definition>& definition) {
            using T = typename Definition::ResponseType;
            if (definition->RequiresAuthorization() && GetAccessToken().empty())
                return Promise<Answer<Definition>>::Rejected(NoAccessTokenException(definition));

            // It belongs to whoever asked, also when another learner has signed in before it comes.
            auto file = FileOf(*definition);
            auto keep = [file](const Answer<Definition>& answer) {
                // None is no answer to start from the next time.
                if (answer.response && file) CacheResponseToDisk(*file, JsonConverter::Serialize(*answer.response));
                return answer;
            };
            Found<T> copy = file ? TryGetCachedResponse<T>(*definition, *file) : Found<T>();
            if (!copy) return RequestRetry(definition, 10).Then(keep);
            definition->SetCachedResult(copy);
            // One silence is enough to wait for.
            if (IsSilent()) return Promise<Answer<Definition>>::Resolved(Answer<Definition>{copy, {}});
            return RequestRetry(definition, 1)
                .Then(keep)
                .Then([copy](const Answer<Definition>& answer) {
                    return answer.response ? answer : Answer<Definition>{copy, {}};
                })
                .Catch([copy] { return Answer<Definition>{copy, {}}; });
        }
        /// The same for an address of version 1 as for what follows it.
        static std::string ConvertUrlToFilename(std::string_view url);

    private:
        /// A damaged copy is none.
        template <class T>
        static Found<T> TryGetCachedResponse(const ApiRequestDefinition& definition, const std::string& file) {
            auto json = LoadText(file);
            if (!json) return {};
            try {
                if (auto copy = JsonConverter::Deserialize<T>(*json)) return copy;
            } catch (const JsonException&) {
            }
            ReportBroken(definition);
            return {};
        }
        /// None for what is about a learner, before the learner is known.
        static std::optional<std::string> FileOf(const ApiRequestDefinition& definition);
        static std::optional<std::string> LoadText(const std::string& file);
        static void CacheResponseToDisk(const std::string& file, const std::string& json);
        static void ReportBroken(const ApiRequestDefinition& definition);
    };

    /// Whose requests these are. Sign-in sets it, sign-out clears it.
    struct Session {
        std::string accessToken;
        std::string cacheFolder;
    };
    static const Session& CurrentSession();
    static void SetSession(Session session);

    /// Whoever asks the backend in another way tells what came of it.
    static void TakeNotice(const HttpRequest& ended);
    /// A request has been waiting for longer than others should.
    static void TakeSilence();
    /// There was no answer just now.
    static bool IsSilent();

private:
    /// Throws the failure again when another try is of no use.
    static void ExpectRetry(const std::exception_ptr& failure, int attemptsLeft);
};

}
