/*
 * Sends a wrapped request once and turns its end into a settled promise; for pictures, the texture
 * is then taken out of the answer.
 */
#include "foundation/networking/WebRequest.h"

namespace merivo {

WebRequestException::WebRequestException(const WebRequest<>& request)
    : Exception(DescribeFailure(*WebRequest<>::GetUnderlyingEngineWebRequest(request))) {}

Promise<WebRequestResult<>> WebRequest<>::Send() {
    if (!IsModifiable()) throw InvalidOperationException("Request already sent");
    Promise<WebRequestResult<>> promise;
    for (auto& [name, value] : requestHeaders) request->SetHeader(name, value);
    request->Start();
    // The listener holds a reference to the wrapper, so it lives until the answer comes, even if
    // the caller keeps just the promise.
    request->Completed().AddListener([promise, self = Ref<WebRequest>(this)](const Ref<HttpRequest>& ended) {
        if (ended->HasFailed()) promise.Reject(WebRequestException(*self));
        else promise.Resolve(WebRequestResult<>{self});
    });
    return promise;
}

// Takes a TextureRequest for granted, as FetchTexture2D builds one.
static Ref<Texture> TextureOf(const Ref<HttpRequest>& request) {
    if (auto texture = As<TextureRequest>(request)->GetTexture()) return texture;
    throw FormatException("The answer to " + request->Url() + " is no picture.");
}

Promise<WebRequestResult<Ref<Texture>>> WebRequest<>::Media::FetchTexture2D(const std::string& url) {
    return New<WebRequest<Ref<Texture>>>(
               url, [](auto& address) { return New<TextureRequest>(address); }, TextureOf)
        ->Fetch();
}

}
