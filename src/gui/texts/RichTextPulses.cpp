/*
 * Plays short pulses on the rich text beside it, one for the font size and one for the colour,
 * that go to a target and back. OnChanged restarts a pulse that is still running, or else starts a
 * new one from a remembered resting value. That value keeps repeated pulses from drifting, so it
 * must not be read while a pulse is changing the text. The size pulse also has a cool-down, which
 * the colour pulse lacks.
 */
#include "gui/texts/RichTextPulses.h"

#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "engine/ui/RichTextUi.h"

namespace merivo {

// Shorter than the default pulse of 0.3, so a change after 0.25 is accepted and restarts the one
// still running.
static constexpr double effectCoolDown = 0.2;

// A finished tween counts as not running, so it is replaced by a new one and not restarted.
static bool Runs(const Ref<Tween>& tween) { return tween && tween->IsActive(); }

template <class T>
static std::string Describe(const T& now, const T& target, float duration) {
    return "Current Value: " + Value(now).ToText() + " Anim Target: " + Value(target).ToText() +
           " Duration: " + Value(duration).ToText();
}

void BulgeRichTextEffect::Describe(TypeBuilder<BulgeRichTextEffect>& type) {
    type.Needs<RichTextUi>()
        .Field("defaultFontSize", &BulgeRichTextEffect::defaultFontSize)
        .Field("bulgeAmount", &BulgeRichTextEffect::bulgeAmount)
        .Field("duration", &BulgeRichTextEffect::duration)
        .Field("easing", &BulgeRichTextEffect::easing)
        .Field("isDebugEnabled", &BulgeRichTextEffect::isDebugEnabled)
        .Refers(&BulgeRichTextEffect::activeTween)
        .Method("OnChanged", &BulgeRichTextEffect::OnChanged);
}

void BulgeRichTextEffect::Enabled() {
    // Replaces the configured size with the text's own. During a pulse the text is larger than at
    // rest, and that size would become the resting one.
    if (!Runs(activeTween)) defaultFontSize = GetComponent<RichTextUi>()->FontSize();
}

void BulgeRichTextEffect::OnChanged() {
    if (Clock::Time() < nextValidChangeTime) return;
    // Set before the check for being enabled, so a call on a disabled component uses up the
    // cool-down too.
    nextValidChangeTime = Clock::Time() + effectCoolDown;
    if (!IsEnabled()) return;

    auto text = GetComponent<RichTextUi>();
    const float size = defaultFontSize + bulgeAmount;
    // The namespace is needed because the class has a static Describe of its own, which hides the
    // free one.
    if (isDebugEnabled) Console::Log(merivo::Describe(text->FontSize(), size, duration), this);
    if (Runs(activeTween)) {
        if (isDebugEnabled) Console::Log("Restarting font size tween.", this);
        return activeTween->Restart();
    }
    if (isDebugEnabled) Console::Log("Playing new font size tween.", this);
    // Puts the text at rest first, so that the tween starts from there and returns to it.
    text->SetFontSize(defaultFontSize);
    // Two loops of half the duration, the second one backwards: with the defaults 0.15 seconds
    // from 22 to 26 and 0.15 back, if the text rests at 22.
    activeTween = Tweens::To(text, &RichTextUi::FontSize, &RichTextUi::SetFontSize, size, duration / 2)
                      ->SetLoops(2, LoopType::Yoyo)
                      ->SetEase(TweenEnumConverter::AsTweenEase(easing));
}

void ColorRichTextEffect::Describe(TypeBuilder<ColorRichTextEffect>& type) {
    using Pulse = void (ColorRichTextEffect::*)();
    using PulseTo = void (ColorRichTextEffect::*)(Color);
    // OnChanged is registered twice, without and with a colour, and the casts tell the overloads
    // apart.
    type.Needs<RichTextUi>()
        .Field("targetColor", &ColorRichTextEffect::targetColor)
        .Field("duration", &ColorRichTextEffect::duration)
        .Field("easing", &ColorRichTextEffect::easing)
        .Field("isDebugEnabled", &ColorRichTextEffect::isDebugEnabled)
        .Refers(&ColorRichTextEffect::activeTween)
        .Method("OnChanged", static_cast<Pulse>(&ColorRichTextEffect::OnChanged))
        .Method("OnChanged", static_cast<PulseTo>(&ColorRichTextEffect::OnChanged), {"color"});
}

Color ColorRichTextEffect::StartColor() {
    // Read once and kept, first of all by Created, so a tint in the middle of a pulse is never
    // taken for the resting colour. A colour given to the text later isn't noticed, and the next
    // pulse starts from the remembered one.
    if (!startColor) startColor = GetComponent<RichTextUi>()->GetColor();
    return *startColor;
}

void ColorRichTextEffect::OnChanged(Color color) {
    if (isDebugEnabled) Console::Log(merivo::Describe(StartColor(), targetColor, duration), this);
    if (Runs(activeTween)) return activeTween->Restart();
    auto text = GetComponent<RichTextUi>();
    text->SetColor(StartColor());
    activeTween = Tweens::To(text, &RichTextUi::GetColor, &RichTextUi::SetColor, color, duration / 2)
                      ->SetLoops(2, LoopType::Yoyo)
                      ->SetEase(TweenEnumConverter::AsTweenEase(easing));
}

}
