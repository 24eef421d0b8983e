/*
 * Translates the states of an element into the start and end of a single effect. `SetupEffect`
 * runs at creation or at start, as the subclass asked, and until there is an effect the events are
 * ignored. Selection and disabling hold the effect, while a press starts it and lets go after one
 * tween time.
 */
#include "ui/components/XuiInteractionAnimation.h"

#include "foundation/execution/Execute.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

void XuiInteractionAnimation::Describe(TypeBuilder<XuiInteractionAnimation>& type) {
    type.Field("targetOverride", &XuiInteractionAnimation::targetOverride)
        .Field("tweenTime", &XuiInteractionAnimation::tweenTime)
        .Field("yoyo", &XuiInteractionAnimation::yoyo)
        .Field("effect", &XuiInteractionAnimation::effect) // so that a copy has its own
        .Method("Play", &XuiInteractionAnimation::Play, {"seconds"});
}

void XuiInteractionAnimation::Created() {
    if (moment == SetupAt::Creation) SetupEffect();
}

void XuiInteractionAnimation::Started() {
    if (moment == SetupAt::Start) SetupEffect();
}

std::vector<Ref<SceneObject>> XuiInteractionAnimation::TargetsOr(const Ref<SceneObject>& usual) const {
    // Named objects replace the usual target even if none of them is left, and then the result is
    // empty.
    if (HasOverrides()) return Living(targetOverride);
    return {usual ? usual : Ref(&Host())};
}

Ref<SceneObject> XuiInteractionAnimation::GetBackground() const {
    // Looks only at the children of the first child, and takes the first match in any case of
    // letters.
    if (auto& children = Host().Children(); !children.empty())
        for (auto& part : children.front()->Children())
            if (Contains(part->Name(), "background", StringComparison::OrdinalIgnoreCase)) return part;
    return {};
}

void XuiInteractionAnimation::Play(float seconds) {
    if (!effect) return;
    effect->SetTweenTime(seconds);
    effect->StartEffect();
}

void XuiInteractionAnimation::OnPointerUp(PointerData&) {
    if (!OnPress() || !effect) return;
    effect->StartEffect();
    Execute::Delayed(effect->TweenTime(), Bind<&XuiInteractionAnimation::EndUnlessHeld>(this));
}

void XuiInteractionAnimation::Hold(bool& state, bool follows) {
    // A state that isn't followed isn't recorded either, so it can't keep the effect alive.
    if (!follows || !effect) return;
    state = true;
    effect->StartEffect();
}

void XuiInteractionAnimation::Release(bool& state, bool follows) {
    if (!follows || !effect) return;
    state = false;
    EndUnlessHeld();
}

void XuiInteractionAnimation::EndUnlessHeld() {
    // If an element is selected and disabled, enabling it clears one flag and the effect stays for
    // the other. The delayed end of a press obeys the same rule.
    if (!isSelected && !isDisabled) effect->EndEffect();
}

}
