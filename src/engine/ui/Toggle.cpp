/*
 * Flips a switch by click or submit and fades its mark to match. Both ways end in SetOn, which
 * tells listeners only of a real change.
 */
#include "engine/ui/Toggle.h"

namespace merivo {

void Toggle::Describe(TypeBuilder<Toggle>& type) {
    type.Field("isOn", &Toggle::isOn)
        .Field("mark", &Toggle::mark)
        .Field("changed", &Toggle::changed)
        .Refers(&Toggle::markFade)
        .Property("isOn", &Toggle::IsOn, &Toggle::SetOn);
}

void Toggle::SetOn(bool value) {
    if (isOn == value) return;
    isOn = value;
    // While inactive the mark jumps, without a fade.
    ShowMark(IsActiveAndEnabled() ? Colors().fadeSeconds : 0);
    changed.Invoke(isOn);
}

void Toggle::ShowMark(float seconds) {
    // Comes before the check, since a running fade would go on using the mark.
    if (markFade) markFade->Kill();
    if (!mark) return;
    float alpha = isOn ? 1 : 0;
    if (seconds <= 0) return SetMarkAlpha(alpha);
    markFade = Tweens::To(Ref<Toggle>(this), &Toggle::MarkAlpha, &Toggle::SetMarkAlpha, alpha, seconds)->SetUnscaled();
}

void Toggle::SetMarkAlpha(float value) {
    for (auto& graphic : mark->Host().FindAllBelow<Graphic>(Inactive::Include)) graphic->SetTintAlpha(value);
}

void Toggle::Enabled() {
    Selectable::Enabled();
    // Brings the mark in line with the state at once.
    ShowMark(0);
}

void Toggle::OnPointerClick(PointerData& data) {
    if (data.button == MouseButton::Left && TakesInput()) SetOn(!isOn);
}

void Toggle::OnSubmit() {
    if (TakesInput()) SetOn(!isOn);
}

}
