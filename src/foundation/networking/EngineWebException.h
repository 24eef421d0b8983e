#pragma once

#include "engine/core/Exceptions.h"
#include "engine/http/HttpRequest.h"

namespace merivo {

/// "[error] METHOD address", and what the server said about it. What was sent stays out: it may hold a password.
std::string DescribeFailure(const HttpRequest& request);

/// Nobody has looked at the question: there was no answer, or the server has no time. In a minute it may have.
bool IsPassing(int status);

/// A request to a server failed.
class EngineWebException : public Exception {
public:
    explicit EngineWebException(Ref<HttpRequest> request)
        : Exception(DescribeFailure(*request)), request(std::move(request)) {}

    const Ref<HttpRequest>& Request() const { return request; }
    /// -1 when there was no answer.
    int StatusCode() const { return request->Status(); }

private:
    Ref<HttpRequest> request;
};

}
