/*
 * Turns a request into a promise that reports progress while it runs and is settled by Settle,
 * whether the request had ended before or ends later.
 */
#include "foundation/networking/WebRequestPromiseExtensions.h"

#include "engine/math/Numbers.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "foundation/networking/EngineWebException.h"

namespace merivo {

using RequestPromise = Promise<Ref<HttpRequest>>;

static void Settle(const RequestPromise& promise, const Ref<HttpRequest>& request) {
    if (request->HasFailed()) promise.Reject(EngineWebException(request));
    else promise.Resolve(request);
}

RequestPromise WebRequestPromiseExtensions::Promise(const Ref<HttpRequest>& request) {
    RequestPromise promise;
    // A request that has ended is not started again and gets no listener.
    if (request->IsDone()) {
        Settle(promise, request);
        return promise;
    }
    request->Start();
    // Runs until the promise is settled and reports just what has changed, beginning with the
    // first progress other than 0.
    auto reporter = Execute::Until([promise] { return !promise.IsPending(); },
                                   [promise, request, previous = 0.0f]() mutable {
                                       if (Approximately(request->Progress(), previous)) return;
                                       promise.ReportProgress(previous = request->Progress());
                                   });
    request->Completed().AddListener([promise, reporter](const Ref<HttpRequest>& ended) {
        // Stopped first, so that no progress is reported on a settled promise.
        reporter->Cancel();
        Settle(promise, ended);
    });
    return promise;
}

bool WebRequestPromiseExtensions::IsTimedOut(const HttpRequest& request) {
    // "Request Timeout" counts, "timed out" does not.
    return request.IsNetworkError() && Contains(request.Error(), "timeout", StringComparison::OrdinalIgnoreCase);
}

}
