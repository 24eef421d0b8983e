/*
 * Binds the fields of the map animations to their names in the documents, and turns the easing and
 * loop type read there into those that tweens take. Each Describe lists just the fields of its own
 * class, since those on timing are bound once, for the base.
 */
#include "model/scenarios/MapAnimations.h"

namespace merivo {

void AnimationBase::Describe(TypeBuilder<AnimationBase>& type) {
    type.Field("Duration", &AnimationBase::duration)
        .Field("Easing", &AnimationBase::easing)
        .Field("LoopType", &AnimationBase::loopType)
        .Field("UseCurrentAsFrom", &AnimationBase::useCurrentAsFrom);
}

void MoveAnimation::Describe(TypeBuilder<MoveAnimation>& type) {
    type.Field("FromX", &MoveAnimation::fromX)
        .Field("FromY", &MoveAnimation::fromY)
        .Field("ToX", &MoveAnimation::toX)
        .Field("ToY", &MoveAnimation::toY);
}

void ScaleAnimation::Describe(TypeBuilder<ScaleAnimation>& type) {
    type.Field("FromScaleX", &ScaleAnimation::fromScaleX)
        .Field("FromScaleY", &ScaleAnimation::fromScaleY)
        .Field("ToScaleX", &ScaleAnimation::toScaleX)
        .Field("ToScaleY", &ScaleAnimation::toScaleY);
}

void RotateAnimation::Describe(TypeBuilder<RotateAnimation>& type) {
    type.Field("From", &RotateAnimation::from).Field("To", &RotateAnimation::to);
}

void OpacityAnimation::Describe(TypeBuilder<OpacityAnimation>& type) {
    type.Field("From", &OpacityAnimation::from).Field("To", &OpacityAnimation::to);
}

Ease AnimationBase::GetEase() const {
    // Goes over by name, as the two enums number their members differently. A name that Ease lacks
    // gives Linear.
    auto* ease = TypeOf<Ease>().FindMember(Value(easing).ToText());
    return ease ? static_cast<Ease>(ease->value) : Ease::Linear;
}

LoopType AnimationBase::GetLoopType() const {
    // None gives Restart as well, so a caller that must tell these two apart has to look at
    // loopType itself.
    return loopType == AnimationLoopType::PingPong ? LoopType::Yoyo : LoopType::Restart;
}

}
