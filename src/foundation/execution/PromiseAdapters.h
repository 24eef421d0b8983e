#pragma once

#include "engine/promises/Promise.h"
#include "engine/time/AsyncOperation.h"

namespace merivo {

class Tween;

/// Resolves when the tween completes, and is rejected as cancelled when it is killed before.
Promise<> AsPromise(const Ref<Tween>& tween);

/// Resolves when a load or an unload is done: `AsPromise(Scenes::Unload(scene)).Then(…)`
Promise<> AsPromise(const Ref<AsyncOperation>& operation);
/// The same for operations that have something to show, and are the value of the promise.
template <std::derived_from<AsyncOperation> T>
Promise<Ref<T>> AsPromise(const Ref<T>& operation) {
    Promise<Ref<T>> promise("TAsyncOperationPromise");
    if (operation->IsDone()) promise.Resolve(operation);
    else operation->Completed().AddListener([promise](auto& done) { promise.Resolve(As<T>(done)); });
    return promise;
}

std::vector<Promise<>> Prepend(const Promise<>& head, std::vector<Promise<>> tail);

/// Resolves when all of them have: `And(music, picture)`. The first rejection rejects it.
template <class... Others>
Promise<> And(const Promise<>& head, const Others&... others) {
    return Promises::All(Prepend(head, {others...}));
}

/// From then on each rejection that nobody handles is logged. To be called before the first scene.
void AutoListenToUnhandledExceptions();
/// Logs one: a warning that names its promise, then the exception.
void PromiseOnUnhandledException(const promises::Unhandled& rejection);

}
