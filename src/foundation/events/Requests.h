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

/// A request as the handler that took it sees it.
template <class In, class Out>
class IReplyRequest {
    INTERFACE(IReplyRequest)
public:
    virtual const In& Input() const = 0;
    virtual void Complete(Out result) = 0;
    virtual void Fail(std::exception_ptr reason) = 0;
};

template <class In, class Out>
class ReplyRequestEventMessage final : public EventMessage, public IReplyRequest<In, Out> {
    TYPE(ReplyRequestEventMessage, EventMessage)
public:
    explicit ReplyRequestEventMessage(In input) : input(std::move(input)) {}

    const In& Input() const override { return input; }
    void Complete(Out result) override { reply.Resolve(std::move(result)); }
    void Fail(std::exception_ptr reason) override { reply.Reject(std::move(reason)); }

    const Promise<Out>& Reply() const { return reply; }
    void HandlingRequest() { hasHandler = true; }
    ReplyRequestState State() const {
        if (!hasHandler) return ReplyRequestState::Unhandled;
        if (reply.IsPending()) return ReplyRequestState::Processing;
        return reply.IsResolved() ? ReplyRequestState::Complete : ReplyRequestState::Failed;
    }

    bool RequiresSubscribers() const override { return true; }

private:
    In input;
    Promise<Out> reply;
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
    virtual bool ShouldHandleRequest(const In& input) = 0;
    /// The reply may come later.
    virtual void Receive(Ref<IReplyRequest<In, Out>> request) = 0;

private:
    void HandleEvent(ReplyRequestEventMessage<In, Out>& message) {
        if (message.State() != ReplyRequestState::Unhandled || !ShouldHandleRequest(message.Input())) return;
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
    DelegatedReplyRequestHandler(std::function<bool(const In&)> requestFilter, Action<In> requestHandler)
        : requestFilter(std::move(requestFilter)), requestHandler(std::move(requestHandler)) {
        if (!this->requestFilter) throw ArgumentNullException("requestFilter");
        if (!this->requestHandler) throw ArgumentNullException("requestHandler");
    }

    /// The last one that it took, also when that is done.
    const Ref<IReplyRequest<In, Out>>& Request() const { return request; }
    bool HasRequest() const { return static_cast<bool>(request); }

protected:
    bool ShouldHandleRequest(const In& input) override { return !requestHandler.IsOrphaned() && requestFilter(input); }
    void Receive(Ref<IReplyRequest<In, Out>> taken) override {
        request = taken;
        requestHandler(taken->Input());
    }

private:
    std::function<bool(const In&)> requestFilter;
    Action<In> requestHandler;
    Ref<IReplyRequest<In, Out>> request;
};

template <class Out, class In>
Promise<Out> EventBus::RequestReply(In input) {
    auto request = New<ReplyRequestEventMessage<In, Out>>(std::move(input));
    Publish(request);
    if (request->State() == ReplyRequestState::Unhandled) request->Fail(Failure(MissingReplyRequestHandlerException()));
    return request->Reply();
}

}
