/*
 * Maps stored enums to the enums and functions that tweens take: by cases where the lists are
 * short, by a shift of the number for the many easings. Values outside the named ones end in
 * ThrowUnknown.
 */
#include "gui/motion/TweenEnumConverter.h"

#include "foundation/extensions/Enums.h"
#include "gui/motion/MaterialEasings.h"

namespace merivo {

LoopType TweenEnumConverter::AsTweenLoopType(Looping loopType) {
    switch (loopType) {
        case Looping::Restart:
            return LoopType::Restart;
        case Looping::Yoyo:
            return LoopType::Yoyo;
        case Looping::Incremental:
            return LoopType::Incremental;
    }
    // Reached by a number without a name; the switch has no default, so compilers can warn of a
    // missing case.
    ThrowUnknown("loopType", loopType);
}

Ease TweenEnumConverter::AsTweenEase(Easing easing) {
    // Both list the same curves in the same order; that of tweens begins with one for "not set".
    constexpr int shift = static_cast<int>(Ease::Linear);
    // A curve that is added to only one list before either of these stops the build.
    static_assert(static_cast<int>(Easing::OutElastic) + shift == static_cast<int>(Ease::OutElastic) &&
                  static_cast<int>(Easing::InOutFlash) + shift == static_cast<int>(Ease::InOutFlash));
    // The cast would let other numbers through, so the range is checked first.
    if (easing < Easing::Linear || easing > Easing::InOutFlash) ThrowUnknown("easing", easing);
    return static_cast<Ease>(static_cast<int>(easing) + shift);
}

EaseFunction TweenEnumConverter::AsEaseFunction(MaterialEasing easing) {
    switch (easing) {
        case MaterialEasing::Standard:
            return MaterialEasings::Standard;
        case MaterialEasing::Deceleration:
            return MaterialEasings::Deceleration;
        case MaterialEasing::Acceleration:
            return MaterialEasings::Acceleration;
        case MaterialEasing::Sharp:
            return MaterialEasings::Sharp;
    }
    ThrowUnknown("easing", easing);
}

}
