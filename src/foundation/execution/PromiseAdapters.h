#pragma once

#include "engine/promises/Promise.h"

namespace merivo {

class Tween;

/// Resolves when the tween completes, and is rejected as cancelled when it is killed before.
Promise<> AsPromise(const Ref<Tween>& tween);

/// From then on each rejection that nobody handles is logged. To be called before the first scene.
void AutoListenToUnhandledExceptions();

}
