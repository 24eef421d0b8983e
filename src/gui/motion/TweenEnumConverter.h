#pragma once

#include "engine/time/Tween.h"
#include "model/Easing.h"

namespace merivo {

enum class Looping { Restart, Yoyo, Incremental };

/// The curves of material design.
enum class MaterialEasing {
    Standard,     ///< from one place on the screen to another
    Deceleration, ///< comes from outside
    Acceleration, ///< leaves for good
    Sharp         ///< leaves, and may come back
};

/// From stored settings to what tweens take. Numbers without a name throw.
class TweenEnumConverter {
public:
    static LoopType AsTweenLoopType(Looping loopType);
    static Ease AsTweenEase(Easing easing);
    static EaseFunction AsEaseFunction(MaterialEasing easing);
};

}
