/*
 * Turns tweens and asynchronous operations into promises, and logs rejections that nobody handled.
 * Both adapters look at the present state first and listen only when the end is still ahead, so
 * what is already over settles its promise inside the call. Unhandled rejections reach the console
 * once AutoListenToUnhandledExceptions has added its listener.
 */
#include "foundation/execution/PromiseAdapters.h"

#include "engine/log/Console.h"
#include "engine/time/Tween.h"

namespace merivo {

Promise<> AsPromise(const Ref<Tween>& tween) {
    Promise<> promise;
    Action<> cancel = [promise] { promise.Reject(CancelledException("Tween was killed without being completed")); };
    if (tween->IsComplete()) {
        promise.Resolve();
    } else if (!tween->IsActive()) {
        cancel();
    } else {
        tween->Killed().AddListener(cancel);
        // The kill listener is removed before resolving, so a kill after completion no longer
        // reaches the settled promise. Capturing the event by reference keeps the tween from
        // holding a Ref to itself through its own listener.
        tween->Completed().AddOneTimeListener([promise, cancel, &killed = tween->Killed()] {
            killed.RemoveListener(cancel);
            promise.Resolve();
        });
    }
    return promise;
}

Promise<> AsPromise(const Ref<AsyncOperation>& operation) {
    Promise<> promise("AsyncOperationPromise");
    if (operation->IsDone()) promise.Resolve();
    else operation->Completed().AddListener([promise] { promise.Resolve(); });
    return promise;
}

std::vector<Promise<>> Prepend(const Promise<>& head, std::vector<Promise<>> tail) {
    tail.insert(tail.begin(), head);
    return tail;
}

void PromiseOnUnhandledException(const promises::Unhandled& rejection) {
    const std::string& name = rejection.promiseName;
    Console::Warning(
        "Uncaught exception of type " + TypeNameOf(rejection.exception) +
        (name.empty() ? " within an unnamed promise." : " within promise '" + name + "', exception log follows."));
    Console::Exception(rejection.exception);
}

void AutoListenToUnhandledExceptions() { Promises::UnhandledRejection().AddListener(&PromiseOnUnhandledException); }

}
