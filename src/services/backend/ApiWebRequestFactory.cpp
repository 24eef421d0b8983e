/*
 * Turns a request definition into an HttpRequest that is ready to send. The tokens are settled
 * first, so a missing one throws before a request is made; then come address and body, then the
 * modifier, and last the headers and the log entry.
 */
#include "services/backend/ApiWebRequestFactory.h"

#include "foundation/extensions/Strings.h"
#include "services/backend/ApiRequestCurlLogger.h"
#include "services/backend/ApiRequestException.h"

namespace merivo {

ApiWebRequestFactory::ApiWebRequestFactory(std::string baseUrl, TokenSource apiTokenSource,
                                           TokenSource accessTokenSource, Ref<IWebRequestModifier> modifier)
    : baseUrl(std::move(baseUrl)),
      apiTokenSource(std::move(apiTokenSource)),
      accessTokenSource(std::move(accessTokenSource)),
      modifier(std::move(modifier)) {}

Ref<HttpRequest> ApiWebRequestFactory::BuildRequest(const Ref<ApiRequestDefinition>& definition) const {
    // The source is asked anew for each request that needs it, so a changed token counts from the
    // next build on.
    std::string apiToken = definition->RequiresApiToken() ? apiTokenSource() : "";
    // "<-" begins the note that stands where nobody has filled a token in.
    if (definition->RequiresApiToken() && (apiToken.empty() || apiToken.starts_with("<-")))
        throw MissingApiTokenException(definition);
    std::string accessToken = definition->OwnAccessToken();
    // A token that the definition brings along goes first; the common source is asked only when it
    // has none.
    if (definition->RequiresAuthorization() && accessToken.empty()) accessToken = accessTokenSource();
    if (definition->RequiresAuthorization() && accessToken.empty()) throw NoAccessTokenException(definition);

    const std::string& own = definition->BaseUrlOverride();
    const std::string url = (IsNullOrWhiteSpace(own) ? baseUrl : own) + definition->GetPopulatedRequestUrl();
    const HttpMethod method = definition->GetHttpMethod();
    auto request = New<HttpRequest>(ToUpper(Value(method).ToText()), url);
    const bool hasBody = method != HttpMethod::Get;
    std::string body = hasBody ? definition->GetRequestBody() : "";
    // GET never gets this far with a body. For the other methods a blank body or "{}", also with
    // spaces around it, is not uploaded.
    if (!IsNullOrWhiteSpace(body) && Trim(body) != "{}") request->SetUpload(body, definition->ContentTypeHeader());
    if (modifier) {
        modifier->ModifyRequest(*definition, *request);
        // The headers below are still to be set, so a request that the modifier has already sent
        // is refused here.
        if (!request->IsModifiable())
            throw InvalidOperationException("A IWebRequestModifier may only modify a request before it is sent.");
    }

    // Set after the modifier has run, so the request it is handed does not hold the tokens yet.
    if (definition->RequiresApiToken()) request->SetHeader("API-Token", apiToken);
    if (definition->RequiresAuthorization()) request->SetHeader("Authorization", "Bearer " + accessToken);
    if (!IsNullOrWhiteSpace(definition->AcceptHeader())) request->SetHeader("Accept", definition->AcceptHeader());
    request->SetHeader("Content-Type", definition->ContentTypeHeader());
    if (auto key = definition->IdempotencyKey(); !key.empty()) request->SetHeader("Idempotency-Key", key);
    ApiRequestCurlLogger::Log(*definition, *request, url);
    return request;
}

}
