#pragma once

#include "foundation/events/Requests.h"

namespace merivo {

/// Takes one request at a time: while it holds one, the next goes to somebody else. Answers go through `Request()`,
/// which frees the place before the asker hears of them.
template <class In, class Out>
class RequestCachingHandler : public ReplyRequestHandler<In, Out> {
    using Base = ReplyRequestHandler<In, Out>;
    TYPE(RequestCachingHandler, Base)
public:
    using IRequest = IReplyRequest<In, Out>;
    using Filter = std::function<bool(const In&)>;

    /// What the filter captures must live as long as the owner of the other one.
    explicit RequestCachingHandler(Action<Ref<IRequest>> requestHandler, Filter shouldHandleFilter = {})
        : requestHandler(std::move(requestHandler)), shouldHandleFilter(std::move(shouldHandleFilter)) {}

    Ref<IRequest> Request() const { return HasRequest() ? Ref<IRequest>(requestWrapper) : nullptr; }
    bool HasRequest() const { return requestWrapper->wrappedRequest != nullptr; }
    /// Forgets the request without an answer.
    void Clear() { requestWrapper->wrappedRequest = nullptr; }

    bool ShouldHandleRequest(const IReplyRequestInput<In>& request) override {
        return !HasRequest() && !requestHandler.IsOrphaned() &&
               (!shouldHandleFilter || shouldHandleFilter(request.Input()));
    }
    void Receive(Ref<IRequest> request) override {
        requestWrapper->wrappedRequest = std::move(request);
        requestHandler(requestWrapper);
    }

private:
    struct RequestWrapper final : Shared, IRequest {
        TYPE(RequestWrapper, Shared)
    public:
        const In& Input() const override { return wrappedRequest->Input(); }
        void Complete(Out result) override {
            if (auto request = std::exchange(wrappedRequest, nullptr); request != nullptr)
                request->Complete(std::move(result));
        }
        void Fail(std::exception_ptr reason) override {
            if (auto request = std::exchange(wrappedRequest, nullptr); request != nullptr)
                request->Fail(std::move(reason));
        }
        Ref<IRequest> wrappedRequest;
    };

    Action<Ref<IRequest>> requestHandler;
    Filter shouldHandleFilter;
    Ref<RequestWrapper> requestWrapper = New<RequestWrapper>();
};

}
