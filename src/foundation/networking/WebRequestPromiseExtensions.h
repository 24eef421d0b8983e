#pragma once

#include "engine/http/HttpRequest.h"
#include "engine/promises/Promise.h"

namespace merivo {

/// Requests as promises of themselves.
class WebRequestPromiseExtensions {
public:
    /// Starts the request, unless it has ended already. A failure rejects with an `EngineWebException`.
    static merivo::Promise<Ref<HttpRequest>> Promise(const Ref<HttpRequest>& request);
    static bool IsTimedOut(const HttpRequest& request);
};

}
