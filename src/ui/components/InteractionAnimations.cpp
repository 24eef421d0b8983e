/*
 * Connects each animation component with the effect that does the moving or colouring. The base
 * class asks for SetupEffect, which picks the targets, creates the effect through Setup and copies
 * the authored values into it. A field changed afterwards therefore doesn't reach the effect by
 * itself. AudioAnimation stands apart: it has no effect and plays clips directly.
 */
#include "ui/components/InteractionAnimations.h"

#include "engine/ui/RichTextUi.h"
#include "ui/components/UiEffects.h"
#include "world/audio/AudioManager.h"

namespace merivo::ui {

void AddInteractionAnimations() {
    Types::Add<AudioAnimation, ColorImageAnimation, ColorTextAnimation, FadeAnimation, GlowAnimation, InlineAnimation,
               InlineShadowAnimation, OutlineAnimation, RotateImageAnimation, ScaleAnimation, VibrateAnimation>();
}

void ScaleAnimation::Describe(TypeBuilder<ScaleAnimation>& type) {
    type.Field("targetValue", &ScaleAnimation::targetValue);
}

void ScaleAnimation::SetupEffect() {
    // At a local scale of 2 the default 1.25 becomes 2.5, while with overrides it stays 1.25. Only
    // x is read, so an even scale is assumed.
    auto& effect = Setup<ScaleEffect>(TargetsOr(&Host()));
    // What is drawn at another scale, as buttons of quizzes are, grows as much.
    effect.targetValue = HasOverrides() ? targetValue : targetValue * Host().LocalScale().x;
    effect.SetTweenTime(tweenTime);
    effect.SetYoyo(yoyo);
}

void RotateImageAnimation::Describe(TypeBuilder<RotateImageAnimation>& type) {
    type.Field("rotateAmount", &RotateImageAnimation::rotateAmount);
}

void RotateImageAnimation::SetupEffect() { Setup<RotateImageEffect>(TargetsOr(&Host())).rotateAmount = rotateAmount; }

void VibrateAnimation::Describe(TypeBuilder<VibrateAnimation>& type) {
    type.Field("strength", &VibrateAnimation::strength);
}

// Takes the host alone and, unlike its neighbours, doesn't look at overrides.
void VibrateAnimation::SetupEffect() { Setup<ShakeEffect>(std::vector{Ref(&Host())}).strength = strength; }

void GlowAnimation::SetupEffect() { Setup<GlowEffect>(TargetsOr(GetBackground())); }

void InlineAnimation::Describe(TypeBuilder<InlineAnimation>& type) {
    type.Field("targetColor", &InlineAnimation::targetColor);
}

void InlineAnimation::SetupEffect() { Setup<InlineEffect>(TargetsOr(GetBackground())).targetColor = targetColor; }

void InlineShadowAnimation::SetupEffect() { Setup<InlineShadowEffect>(TargetsOr(GetBackground())); }

void OutlineAnimation::Describe(TypeBuilder<OutlineAnimation>& type) {
    type.Field("outlines", &OutlineAnimation::outlines); // copies have theirs already
}

void OutlineAnimation::SetupEffect() {
    // Adds an outline to the graphic's own object and remembers it for the effect.
    auto add = [this](const Ref<Graphic>& graphic) {
        auto outline = graphic->Host().AddComponent<Outline>();
        // Grey with an alpha of 0, so nothing shows until the alpha is raised.
        outline->SetColor({0.5f, 0.5f, 0.5f, 0});
        outlines.push_back(outline);
    };
    // A copied object brings its outlines along in the field, and adding more would double them.
    if (outlines.empty()) {
        if (auto own = GetComponent<Graphic>()) add(own); // its outline is twice as strong
        // Inactive ones are included, so that parts shown later have an outline too.
        for (auto& graphic : Host().FindAllBelow<Graphic>(Inactive::Include)) add(graphic);
    }
    Setup<OutlineEffect>(outlines);
}

void ColorTextAnimation::Describe(TypeBuilder<ColorTextAnimation>& type) {
    type.Field("targetColor", &ColorTextAnimation::targetColor);
}

// A vector of one kind of reference doesn't convert to a vector of another, so the elements are
// converted one by one.
template <class T>
static std::vector<Ref<Graphic>> AsGraphics(const std::vector<Ref<T>>& targets) {
    return {targets.begin(), targets.end()};
}

void ColorTextAnimation::SetupEffect() {
    Setup<ColorEffect>(AsGraphics(FindTargets<RichTextUi>())).targetColor = targetColor;
}

// Before the setup only the field changes, and SetupEffect picks it up later; afterwards the
// existing effect needs the value as well.
void ColorTextAnimation::SetTargetColor(Color value) {
    targetColor = value;
    if (auto effect = As<ColorEffect>(GetEffect())) effect->targetColor = value;
}

void ColorImageAnimation::Describe(TypeBuilder<ColorImageAnimation>& type) {
    type.Field("targetColor", &ColorImageAnimation::targetColor);
}

void ColorImageAnimation::SetupEffect() {
    // Overrides may be graphics of any kind; without them only images are taken, so texts keep
    // their colour.
    auto targets = HasOverrides() ? FindTargets<Graphic>() : AsGraphics(FindTargets<Image>());
    Setup<ColorEffect>(targets).targetColor = targetColor;
}

void FadeAnimation::Describe(TypeBuilder<FadeAnimation>& type) {
    type.Field("targetValue", &FadeAnimation::targetValue);
}

void FadeAnimation::SetupEffect() {
    // Both branches give a FadeEffect, so the target value is set once for either.
    auto& effect = HasOverrides() ? Setup<FadeEffect>(GetCompnentsFromOverrides<CanvasGroup>())
                                  : Setup<FadeEffect, CanvasGroup>(true);
    effect.targetValue = targetValue;
}

void AudioAnimation::Describe(TypeBuilder<AudioAnimation>& type) {
    type.Field("mouseOverClip", &AudioAnimation::mouseOverClip).Field("clickClip", &AudioAnimation::clickClip);
}

void AudioAnimation::Play(const std::string& clip) {
    // An empty name means no sound, and the audio manager isn't asked for.
    if (!clip.empty()) AudioManager::Instance()->PlayClipByName(clip);
}

}
