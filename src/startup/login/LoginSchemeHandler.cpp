/*
 * Runs a sign-in attempt around one promise, which HandleScheme hands out and which CompleteScheme
 * resolves or AbortLoginFlow rejects. Derived panels do the work in between, through
 * HandleLoginScheme and OnAbort.
 */
#include "startup/login/LoginSchemeHandler.h"

namespace merivo {

void LoginSchemeHandler::Describe(TypeBuilder<LoginSchemeHandler>& type) {
    type.Property("AbortLoginFlowCommand", &LoginSchemeHandler::AbortLoginFlowCommand)
        .Refers(&LoginSchemeHandler::loginCompletionPromise)
        .Refers(&LoginSchemeHandler::abortLoginFlowCommand);
}

void LoginSchemeHandler::Created() {
    OnAwake();
    Hide(Transition::Instant());
}

void LoginSchemeHandler::OnDestroyed() { OnDestroyInternal(); }

bool LoginSchemeHandler::CanHandleScheme(LoginFlow::Type scheme) const {
    return std::ranges::count(SupportedSchemes(), scheme) > 0;
}

Promise<LoginFlow::LoginCompletion> LoginSchemeHandler::HandleScheme(LoginFlow::Type scheme) {
    // A call during a pending attempt joins it, so the first caller's promise is not lost.
    if (!loginCompletionPromise || !loginCompletionPromise.IsPending())
        loginCompletionPromise = LoginFlowCompletionPromise(scheme);
    Promise<LoginFlow::LoginCompletion> completion = loginCompletionPromise; // it may be over before the return
    Show(Transition::Instant());
    HandleLoginScheme(scheme);
    ShowWhetherItCanAbort();
    return completion;
}

void LoginSchemeHandler::CompleteScheme(LoginFlow::LoginCompletion completion) {
    if (!loginCompletionPromise) return;
    // The member is emptied before the promise resolves, so an attempt that starts in response is
    // not wiped out, and a second call finds nothing to complete.
    std::exchange(loginCompletionPromise, nullptr).Resolve(std::move(completion));
    ShowWhetherItCanAbort();
}

void LoginSchemeHandler::AbortLoginFlow() {
    if (!loginCompletionPromise || !loginCompletionPromise.IsPending()) return;
    OnAbort();
    // A copy, because a handler of the rejection may start a new attempt and replace the member.
    auto aborted = loginCompletionPromise;
    aborted.Reject(LoginAbortedException(Value(aborted.LoginScheme()).ToText() + " was cancelled by the user"));
}

bool LoginSchemeHandler::CanAbort() const { return loginCompletionPromise && loginCompletionPromise.IsPending(); }

const Ref<ButtonCommand>& LoginSchemeHandler::AbortLoginFlowCommand() {
    return ButtonCommand::Once(abortLoginFlowCommand, Bind<&LoginSchemeHandler::AbortLoginFlow>(this),
                               Bind(this, [this] { return CanAbort(); }), this);
}

void LoginSchemeHandler::ShowWhetherItCanAbort() {
    // The command is null until its getter has first been called.
    if (abortLoginFlowCommand) abortLoginFlowCommand->RaiseCanExecuteChanged();
}

}
