/*
 * Wraps a request so that its answer arrives as a promise, with a value of the wanted type where
 * one is asked for. WebRequest<> holds the request and sends it; WebRequest<T> adds a function
 * that makes the request and one that reads a T from the ended request. Fetch joins the two: it
 * calls Send and passes the request to the resolver after success.
 */
#pragma once

#include "engine/http/TextureRequest.h"
#include "engine/promises/Promise.h"
#include "foundation/networking/EngineWebException.h"

namespace merivo {

template <class T = void>
class WebRequest;

/// The answer to a `WebRequest`.
template <class T = void>
struct WebRequestResult;
template <>
struct WebRequestResult<void> {
    Ref<WebRequest<>> webRequest;
};
template <class T>
struct WebRequestResult : WebRequestResult<void> {
    T value;
};

class WebRequestException final : public Exception {
public:
    // Takes over the text of the failure and not the request, so the exception doesn't keep the
    // request alive.
    explicit WebRequestException(const WebRequest<>& request);
};

/// A request that is sent once and knows what its answer means.
template <>
class WebRequest<void> : public Shared {
    TYPE(WebRequest, Shared)
public:
    /// A failure rejects with a `WebRequestException`.
    Promise<WebRequestResult<>> Send();
    const std::string& Url() const { return request->Url(); }
    const std::string& Method() const { return request->Method(); }
    const std::string& Error() const { return request->Error(); }
    /// What is sent, and what came back.
    const std::string& UploadHandler() const { return request->Upload(); }
    const std::string& DownloadHandler() const { return request->Body(); }
    bool IsNetworkError() const { return request->IsNetworkError(); }
    /// Until it is sent.
    bool IsModifiable() const { return request != nullptr && request->IsModifiable(); }

    class Media {
    public:
        static Promise<WebRequestResult<Ref<Texture>>> FetchTexture2D(const std::string& url);
    };

protected:
    friend class WebRequestException;
    explicit WebRequest(Ref<HttpRequest> request) : request(std::move(request)) {}

    static const Ref<HttpRequest>& GetUnderlyingEngineWebRequest(const WebRequest& wrapper) { return wrapper.request; }

    // Url, Method and the other readers need it to be there; IsModifiable answers false without
    // it.
    Ref<HttpRequest> request;
    std::map<std::string, std::string> requestHeaders;
};

template <class T>
class WebRequest : public WebRequest<> {
    TYPE(WebRequest, WebRequest<>)
public:
    using Constructor = std::function<Ref<HttpRequest>(const std::string& url)>;
    using Resolver = std::function<T(const Ref<HttpRequest>&)>;

    // construct runs at once, resolve not before Fetch has a good answer.
    WebRequest(const std::string& url, const Constructor& construct, Resolver resolve)
        : WebRequest<>(construct(url)), resolve(std::move(resolve)) {}

    Promise<WebRequestResult<T>> Fetch() {
        // Holds the object, and with it resolve, until the answer has come.
        return Send().Then([self = Ref<WebRequest>(this)](const WebRequestResult<>& result) {
            return WebRequestResult<T>{result.webRequest, self->resolve(self->request)};
        });
    }

private:
    Resolver resolve;
};

}
