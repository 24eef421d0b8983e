/*
 * Shows the state of a toggle by the place of a pin and the colour of its background. Created
 * subscribes to the toggle and to the theme: a toggle change slides the pin and fades the colour
 * over 0.12 seconds, a theme change sets the colour at once. Both take their colour from GetColor.
 */
#include "minigames/portrait/theme/Switch.h"

#include "engine/drawing/Palette.h"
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
    if (!toggle->IsOn()) return;
    // Somebody has switched it on before it was ever seen.
    pin->Rect().SetAnchoredPosition(PlaceOfPin(true));
    background->SetColor(GetColor());
}

Color Switch::GetColor() const {
    // The toggle is only known after Created, but GetColor is public and can be asked before that.
    if (!toggle) return Color::Black();
    // Quizzes read their sheet in the main scene; there are switches before.
    if (!toggle->IsOn()) {
        constexpr Color gray{0.63f, 0.63f, 0.63f, 1};
        // The quiz theme goes first, then the palette, then the fixed gray.
        return ThemeColors::DisabledSwitch().value_or(Palette::Find("disabled-switch").value_or(gray));
    }
    const Color color = ThemeColors::Switch().value_or(ThemeColors::Positive());
    // A clear colour would leave the track invisible, so the palette is asked instead; if it has
    // no such entry, the colour stays clear.
    return color == Color::Clear() ? Palette::Find("switch").value_or(color) : color;
}

Vector3 Switch::PlaceOfPin(bool isOn) const {
    constexpr float trackWithoutLayout = 150;
    // A width of 0 means there is no layout yet, so 150 stands in. With a pin 60 wide and a
    // padding of 8, on is at x = 150 - 60 - 8 = 82 and off at x = 8.
    const float width = background->Rect().Size().x, track = width > 0 ? width : trackWithoutLayout;
    Vector3 place = pin->Rect().AnchoredPosition();
    place.x = isOn ? track - pin->Rect().Size().x - sidePadding : sidePadding;
    return place;
}

void Switch::OnThemeChanged() { background->SetColor(GetColor()); }

void Switch::OnToggleChanged(bool isOn) {
    constexpr float seconds = 0.12f;
    // After a quick second press the old tween would still pull the pin the other way.
    if (currentTween) currentTween->Kill();
    currentTween = Tweens::To(Ref(&pin->Rect()), &UiRect::AnchoredPosition, &UiRect::SetAnchoredPosition,
                              PlaceOfPin(isOn), seconds);
    TweenColor(background, GetColor(), seconds);
}

}
