#pragma once

#include "engine/time/Tween.h"

namespace merivo {

/// How stored settings name the curve of a movement.
enum class Easing {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    Flash,
    InFlash,
    OutFlash,
    InOutFlash
};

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
