/*
 * Holds what a document says of an animation on a map. The base has the timing, and each class
 * derived from it adds the start and end values of one kind of change. The objects are plain data
 * and play nothing themselves; GetEase and GetLoopType translate the timing for tweens.
 */
#pragma once

#include "engine/time/Ease.h"
#include "engine/time/Tween.h"

namespace merivo {

// clang-format off
/// By the numbers of the documents, which differ from those of tweens.
enum class AnimationEasing {
    // A member's number follows from its place, so a new one can only go at the end without
    // shifting others. Its name must also occur in Ease, or GetEase falls back to Linear.
    Linear, EASES(Sine), EASES(Quad), EASES(Cubic), EASES(Quart), EASES(Quint), EASES(Expo), EASES(Circ),
    EASES(Back), EASES(Elastic), EASES(Bounce)
};
// clang-format on

enum class AnimationLoopType { None = 0, Restart = 1, PingPong = 2 };

/// A movement of something on a map.
class AnimationBase : public Shared {
    TYPE(AnimationBase, Shared)
    static void Describe(TypeBuilder<AnimationBase>& type);

public:
    Ease GetEase() const;
    merivo::LoopType GetLoopType() const;

    float duration = 0;
    AnimationEasing easing = AnimationEasing::Linear;
    AnimationLoopType loopType = AnimationLoopType::None;
    bool useCurrentAsFrom = false;
};

class MoveAnimation : public AnimationBase {
    TYPE(MoveAnimation, AnimationBase)
    static void Describe(TypeBuilder<MoveAnimation>& type);

public:
    float fromX = 0, fromY = 0, toX = 0, toY = 0;
};

class ScaleAnimation : public AnimationBase {
    TYPE(ScaleAnimation, AnimationBase)
    static void Describe(TypeBuilder<ScaleAnimation>& type);

public:
    // These start at 0 and not at 1, so an end that isn't set means a size of nothing.
    float fromScaleX = 0, fromScaleY = 0, toScaleX = 0, toScaleY = 0;
};

class RotateAnimation : public AnimationBase {
    TYPE(RotateAnimation, AnimationBase)
    static void Describe(TypeBuilder<RotateAnimation>& type);

public:
    float from = 0, to = 0;
};

class OpacityAnimation : public AnimationBase {
    TYPE(OpacityAnimation, AnimationBase)
    static void Describe(TypeBuilder<OpacityAnimation>& type);

public:
    float from = 0, to = 0;
};

}
