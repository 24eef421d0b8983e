/*
 * Carries a failed backend call as an exception: the definition of what was to be asked and, if
 * there was one, the HTTP request. Status, body and web exception are read from that optional
 * request on demand, so a refusal before sending and one by the server can go through the same
 * handler. The subclasses fix the message and decide whether a request comes along.
 */
#pragma once

#include "engine/core/NamedException.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "foundation/networking/EngineWebException.h"
#include "services/backend/ApiRequestDefinition.h"

namespace merivo {

/// The backend could not be asked, or said no.
class ApiRequestException : public QuorlanException, public NamedException {
public:
    ApiRequestException(const std::string& description, Ref<ApiRequestDefinition> definition,
                        Ref<HttpRequest> webRequest = {})
        : QuorlanException(description), definition(std::move(definition)), webRequest(std::move(webRequest)) {
        // The parameter hides the field and has already been moved from, hence this->. TypeName
        // and ResponseType use the definition without a test, so it must not be empty.
        if (!this->definition) throw ArgumentNullException("definition");
    }

    /// "ApiRequestException<UserSelfRequest,UserInfo>"
    std::string TypeName() const override {
        // A subclass gets an empty name here; only the plain class spells out its request and
        // response types.
        if (typeid(*this) != typeid(ApiRequestException)) return {};
        return "ApiRequestException<" + definition->GetType().Name() + "," +
               ReflectionUtility::GetReadableName(definition->GetResponseType()) + ">";
    }
    const Ref<ApiRequestDefinition>& Definition() const { return definition; }
    const Type& ResponseType() const { return definition->GetResponseType(); }
    // None when nothing was sent.
    const Ref<HttpRequest>& WebRequest() const { return webRequest; }
    std::optional<EngineWebException> WebException() const {
        return webRequest ? std::optional<EngineWebException>(webRequest) : std::nullopt;
    }
    /// -1 when there was no answer.
    int StatusCode() const { return webRequest ? webRequest->Status() : -1; }
    /// The backend answers with a record or with nothing. Gateways and hotels' networks have pages of their own.
    bool IsFromBackend() const {
        // Without a request the status is -1, so this also keeps the next line from reading the
        // body of nothing.
        if (StatusCode() < 0) return false;
        const std::string& body = webRequest->Body();
        const size_t start = body.find_first_not_of(" \t\r\n");
        // An empty or blank body passes, as does "\n {"; "<html>" does not, and neither does a
        // list such as "[1]".
        return start == body.npos || body[start] == '{';
    }
    /// What the body of the refusal says; none when it can't be read.
    template <class T>
    Found<T> TryGetResponse() const {
        try {
            return webRequest ? JsonConverter::Deserialize<T>(webRequest->Body()) : Found<T>();
        } catch (...) {
            // A body that fails to parse is logged and not thrown on, so a handler that asks for
            // details gets none instead of a second exception.
            Console::Exception(std::current_exception());
            return {};
        }
    }

private:
    Ref<ApiRequestDefinition> definition;
    Ref<HttpRequest> webRequest;
};

// BuildRequest throws it before an HttpRequest exists, so StatusCode is -1 and IsFromBackend is
// false.
class MissingApiTokenException : public ApiRequestException {
public:
    explicit MissingApiTokenException(Ref<ApiRequestDefinition> definition)
        : ApiRequestException("You must obtain an API key before you can do this request.", std::move(definition)) {}
};

class NoAccessTokenException : public ApiRequestException {
public:
    explicit NoAccessTokenException(Ref<ApiRequestDefinition> definition)
        : ApiRequestException("You must obtain an access token before you can do this request.",
                              std::move(definition)) {}
};

class InvalidApiTokenException : public ApiRequestException {
public:
    InvalidApiTokenException(Ref<ApiRequestDefinition> definition, Ref<HttpRequest> webRequest)
        : ApiRequestException("Invalid api-token", std::move(definition), std::move(webRequest)) {}
};

}
