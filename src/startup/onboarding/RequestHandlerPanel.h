#pragma once

#include "binding/scene/IInitializable.h"
#include "foundation/events/Requests.h"
#include "gui/panels/ObservablePanel.h"

namespace merivo {

/// Base of the panels that answer requests on the event bus: of those with inputs of one type for results of another.
template <class In, class Out>
class RequestHandlerPanel : public ObservablePanel, public IInitializable {
    TYPE(RequestHandlerPanel, ObservablePanel)
public:
    static void Describe(TypeBuilder<RequestHandlerPanel>& type) {
        type.template Implements<IInitializable>().Refers(&RequestHandlerPanel::requestHandler);
    }

    /// From then on it takes requests, also while its object is not active yet.
    void Initialize() override {
        if (std::exchange(isInitialized, true)) return;
        Enlist();
        OnIntialize();
    }
    void Enlist() {
        if (!requestHandler.Get())
            requestHandler = New<DelegatedReplyRequestHandler<In, Out>>(
                [this](const IReplyRequestInput<In>& request) { return ShouldHandleRequest(request); },
                Bind<&RequestHandlerPanel::HandleRequest>(this));
        requestHandler->Enlist();
    }
    void Suspend() {
        if (requestHandler.Get()) requestHandler->Suspend();
    }

    /// The last one that it took; none before the first.
    Ref<IReplyRequest<In, Out>> Request() const {
        return requestHandler.Get() ? requestHandler->Request() : Ref<IReplyRequest<In, Out>>();
    }

protected:
    virtual void OnIntialize() {}
    virtual bool ShouldHandleRequest(const IReplyRequestInput<In>& request) = 0;
    /// The answer may come later, through `Request`.
    virtual void HandleRequest(const IReplyRequestInput<In>& request) = 0;

    void Created() override { Initialize(); }
    void OnDestroyed() override { Suspend(); }

private:
    Ref<DelegatedReplyRequestHandler<In, Out>> requestHandler;
    bool isInitialized = false;
};

}
