#pragma once

#include "binding/Command.h"
#include "engine/promises/Promise.h"
#include "gui/panels/ObservablePanel.h"
#include "startup/login/LoginFlow.h"

namespace merivo {

/// The learner went back from a scheme, to choose another one.
class LoginAbortedException : public CancelledException {
public:
    using CancelledException::CancelledException;
};

/// Base of the panels that sign a learner in, each in its own way. One attempt goes from `HandleScheme` to
/// `CompleteScheme` or to its abort.
///
///     DuringAttempt(API::Request(login)).Then(this, [this](const auto& answer) {
///         CompleteScheme({answer.response->accessToken});
///     });
class LoginSchemeHandler : public ObservablePanel {
    TYPE(LoginSchemeHandler, ObservablePanel)
    static void Describe(TypeBuilder<LoginSchemeHandler>& type);

public:
    class LoginFlowCompletionPromise : public Promise<LoginFlow::LoginCompletion> {
    public:
        LoginFlowCompletionPromise(std::nullptr_t) : Promise(nullptr) {}
        explicit LoginFlowCompletionPromise(LoginFlow::Type loginScheme) : loginScheme(loginScheme) {}
        LoginFlow::Type LoginScheme() const { return loginScheme; }

    private:
        LoginFlow::Type loginScheme{};
    };

    bool CanHandleScheme(LoginFlow::Type scheme) const;
    Promise<LoginFlow::LoginCompletion> HandleScheme(LoginFlow::Type scheme);
    /// Does nothing while no scheme runs.
    void AbortLoginFlow();
    const Ref<ButtonCommand>& AbortLoginFlowCommand();
    /// Does nothing when the attempt is over.
    void CompleteScheme(LoginFlow::LoginCompletion completion);

    virtual std::vector<LoginFlow::Type> SupportedSchemes() const = 0;
    virtual bool CanAbort() const;

protected:
    virtual void OnAwake() {}
    virtual void OnDestroyInternal() {}
    virtual void HandleLoginScheme(LoginFlow::Type scheme) = 0;
    virtual void OnAbort() = 0;

    /// Settles like the answer if that comes within the present attempt, and never else: a late answer to somebody who
    /// gave up must not sign in whoever tries next.
    template <class T>
    Promise<T> DuringAttempt(const Promise<T>& answer) {
        Promise<T> inTime;
        answer.OnSettled(
            this, [this, answer = answer.GetContent().Get(), inTime, attempt = loginCompletionPromise.GetContent(),
                   isUnderWay = CanAbort()](bool isOwnerGone) {
                if (isOwnerGone || attempt != loginCompletionPromise.GetContent() || isUnderWay != CanAbort()) return;
                if (answer->state == PromiseState::Rejected) inTime.Reject(answer->error);
                else if constexpr (std::is_void_v<T>) inTime.Resolve();
                else inTime.Resolve(*answer->value);
            });
        return inTime;
    }

private:
    void Created() final;
    void OnDestroyed() final;
    void ShowWhetherItCanAbort();

    LoginFlowCompletionPromise loginCompletionPromise{nullptr};
    Ref<ButtonCommand> abortLoginFlowCommand;
};

}
