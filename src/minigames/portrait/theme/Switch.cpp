#include "minigames/portrait/theme/Switch.h"

#include "engine/ui/Toggle.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void Switch::Describe(TypeBuilder<Switch>& type) {
    type.Needs<Toggle>()
        .Field("pin", &Switch::pin)
        .Field("background", &Switch::background)
        .Field("sidePadding", &Switch::sidePadding)
        .Refers(&Switch::currentTween)
        .Refers(&Switch::toggle);
}

void Switch::Created() {
    toggle = GetComponent<Toggle>();
    toggle->Changed().Subscribe(Bind<&Switch::OnToggleChanged>(this));
    ThemeColors::Changed().Subscribe(Bind<&Switch::OnThemeChanged>(this));
}

Color Switch::GetColor() const {
    if (!toggle) return Color::Black();
    if (toggle->IsOn()) return ThemeColors::Switch().value_or(ThemeColors::Positive());
    return ThemeColors::DisabledSwitch().value_or(Color(0.63f, 0.63f, 0.63f, 1));
}

void Switch::OnThemeChanged() { background->SetColor(GetColor()); }

void Switch::OnToggleChanged(bool isOn) {
    constexpr float seconds = 0.12f, trackWithoutLayout = 150;
    if (currentTween) currentTween->Kill();
    const float width = background->Rect().Size().x, track = width > 0 ? width : trackWithoutLayout;
    Vector3 place = pin->Host().LocalPosition();
    place.x = isOn ? track - pin->Rect().Size().x - sidePadding : sidePadding;
    currentTween = Tweens::To(pin->Host(), &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, place, seconds);
    TweenColor(background, GetColor(), seconds);
}

}
