#pragma once

#include "engine/promises/Promise.h"
#include "foundation/QuorlanException.h"
#include "foundation/events/EventBus.h"

namespace merivo {

/// No handler accepted a request.
class MissingReplyRequestHandlerException : public QuorlanException {
public:
    MissingReplyRequestHandlerException() = default;
};

enum class ReplyRequestState { Unhandled = 0, Processing = 1, Complete = 2, Failed = 3 };

/// A request as handlers see it that may take it.
template <class In>
class IReplyRequestInput {
    INTERFACE(IReplyRequestInput)
public:
    virtual const In& Input() const = 0;
};

template <class Out>
class ICompletableRequest {
    INTERFACE(ICompletableRequest)
public:
    virtual void Complete(Out result) = 0;
    virtual void Fail(std::exception_ptr reason) = 0;
};

/// A request as the handler that took it sees it.
template <class In, class Out>
class IReplyRequest : public IReplyRequestInput<In>, public ICompletableRequest<Out> {
    INTERFACE(IReplyRequest)
};

/// An input that says what it asks for: `EventBus::RequestReply(ReplyRequest<Step, Completion>{step})`
template <class In, class Out>
struct ReplyRequest {
    In input;
};

template <class In, class Out>
class ReplyRequestEventMessage final : public EventMessage, public IReplyRequest<In, Out> {
    TYPE(ReplyRequestEventMessage, EventMessage)
public:
    explicit ReplyRequestEventMessage(In input) : input(std::move(input)) {}

    const In& Input() const override { return input; }
    void Complete(Out result) override { promise.Resolve(std::move(result)); }
    void Fail(std::exception_ptr reason) override { promise.Reject(std::move(reason)); }

    const Promise<Out>& GetPromise() const { return promise; }
    void HandlingRequest() { hasHandler = true; }
    ReplyRequestState State() const {
        if (!hasHandler) return ReplyRequestState::Unhandled;
        if (promise.IsPending()) return ReplyRequestState::Processing;
        return promise.IsResolved() ? ReplyRequestState::Complete : ReplyRequestState::Failed;
    }

    bool RequiresSubscribers() const override { return true; }

protected:
    void OnPublishedWithNoSubscribers() override { Fail(Failure(MissingReplyRequestHandlerException())); }

private:
    In input;
    Promise<Out> promise;
    bool hasHandler = false;
};

/// Answers requests with inputs of one type for results of another, once it is enlisted. The first enlisted handler
/// that wants a request takes it.
template <class In, class Out>
class ReplyRequestHandler : public Shared {
    TYPE(ReplyRequestHandler, Shared)
public:
    void Enlist() { EventBus::Subscribe(Bind<&ReplyRequestHandler::HandleEvent>(this)); }
    void Suspend() { EventBus::Unsubscribe(Bind<&ReplyRequestHandler::HandleEvent>(this)); }

protected:
    virtual bool ShouldHandleRequest(const IReplyRequestInput<In>& request) = 0;
    /// The reply may come later.
    virtual void Receive(Ref<IReplyRequest<In, Out>> request) = 0;

private:
    void HandleEvent(ReplyRequestEventMessage<In, Out>& message) {
        if (message.State() != ReplyRequestState::Unhandled || !ShouldHandleRequest(message)) return;
        message.HandlingRequest();
        Receive(&message);
    }
};

/// A handler made of two functions. What the filter captures must live as long as the owner of the other one.
template <class In, class Out>
class DelegatedReplyRequestHandler final : public ReplyRequestHandler<In, Out> {
    using Base = ReplyRequestHandler<In, Out>;
    TYPE(DelegatedReplyRequestHandler, Base)
public:
    using Input = IReplyRequestInput<In>;

    DelegatedReplyRequestHandler(std::function<bool(const Input&)> requestFilter, Action<const Input&> requestHandler)
        : requestFilter(std::move(requestFilter)), requestHandler(std::move(requestHandler)) {
        if (!this->requestFilter) throw ArgumentNullException("requestFilter");
        if (!this->requestHandler) throw ArgumentNullException("requestHandler");
    }

    /// The last one that it took, also when that is done.
    const Ref<IReplyRequest<In, Out>>& Request() const { return request; }
    bool HasRequest() const { return static_cast<bool>(request); }

protected:
    bool ShouldHandleRequest(const Input& input) override {
        return !requestHandler.IsOrphaned() && requestFilter(input);
    }
    void Receive(Ref<IReplyRequest<In, Out>> taken) override {
        request = taken;
        requestHandler(*taken);
    }

private:
    std::function<bool(const Input&)> requestFilter;
    Action<const Input&> requestHandler;
    Ref<IReplyRequest<In, Out>> request;
};

template <class Out, class In>
merivo::Promise<Out> EventBus::RequestReply(In input) {
    auto request = New<ReplyRequestEventMessage<In, Out>>(std::move(input));
    Publish(request);
    if (request->State() == ReplyRequestState::Unhandled) request->Fail(Failure(MissingReplyRequestHandlerException()));
    return request->GetPromise();
}
template <class In, class Out>
merivo::Promise<Out> EventBus::RequestReply(ReplyRequest<In, Out> replyRequest) {
    return RequestReply<Out>(std::move(replyRequest.input));
}

}
