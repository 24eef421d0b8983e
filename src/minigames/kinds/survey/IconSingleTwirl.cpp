/*
 * Waits for twirlDelay, then turns the object once with two tweens that run one after the other
 * and share angle as their current value.
 */
#include "minigames/kinds/survey/IconSingleTwirl.h"

#include "engine/time/Tween.h"
#include "foundation/execution/Execute.h"

namespace merivo::portrait {

void IconSingleTwirl::Describe(TypeBuilder<IconSingleTwirl>& type) {
    type.Field("twirlDelay", &IconSingleTwirl::twirlDelay).Field("duration", &IconSingleTwirl::duration);
}

void IconSingleTwirl::Started() { Execute::Delayed(twirlDelay, Bind<&IconSingleTwirl::Twirl>(this)); }

void IconSingleTwirl::Twirl() {
    if (!Host().Rect()) return Console::Error("Cannot twirl a non-rect transform!", this);
    auto turnTo = [this](float value) {
        angle = value;
        Host().SetLocalEulerAngles({0, angle, 0});
    };
    // Each half takes half the duration, 0.4 seconds by default: 0 to 90 speeding up, then, after
    // the jump to -90, back to 0 slowing down.
    auto turn = [&](float end, Ease ease) {
        return Tweens::To<float>(this, [this] { return angle; }, turnTo, end, duration / 2)->SetEase(ease);
    };
    // From its edge on one sees the other half of the turn, so that its back never shows.
    Tweens::Sequence(this)
        ->Append(turn(90, Ease::InQuad))
        ->AppendCallback(Bind(this, [turnTo] { turnTo(-90); }))
        ->Append(turn(0, Ease::OutQuad));
}

}
