#pragma once

#include "engine/http/HttpRequest.h"
#include "services/backend/ApiRequestDefinition.h"

namespace merivo {

/// May change a request before it gets its headers and is sent.
class IWebRequestModifier {
    INTERFACE(IWebRequestModifier)
    virtual void ModifyRequest(const ApiRequestDefinition& definition, HttpRequest& request) = 0;
};

/// Makes the requests to one address, with the tokens that each of them needs.
class ApiWebRequestFactory {
public:
    using TokenSource = std::function<std::string()>;
    ApiWebRequestFactory(std::string baseUrl, TokenSource apiTokenSource, TokenSource accessTokenSource,
                         Ref<IWebRequestModifier> modifier = {});

    /// Throws an `ApiRequestException` when a token is missing.
    Ref<HttpRequest> BuildRequest(const Ref<ApiRequestDefinition>& definition) const;

private:
    std::string baseUrl;
    TokenSource apiTokenSource, accessTokenSource;
    Ref<IWebRequestModifier> modifier;
};

}
