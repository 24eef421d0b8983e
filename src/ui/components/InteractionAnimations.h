/*
 * Declares the reactions that a control can carry, with the values that documents may author. All
 * but the last class derive from XuiInteractionAnimation and differ in two things: the moment they
 * pass to its constructor and what their SetupEffect builds. Those that scale, fade or recolour
 * images and texts are set up at creation, the others at start. The audio reaction answers pointer
 * events itself.
 */
#pragma once

#include "engine/math/Color.h"
#include "engine/ui/MeshEffect.h"
#include "ui/components/XuiInteractionAnimation.h"

namespace merivo::ui {

// The target is a factor on the scale the object already has, unless overrides name other targets.
class ScaleAnimation final : public XuiInteractionAnimation {
    TYPE(ScaleAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<ScaleAnimation>& type);

public:
    // Only the moment is handed over here. A virtual call from the base constructor wouldn't reach
    // the SetupEffect below, as this part of the object doesn't exist yet.
    ScaleAnimation() : XuiInteractionAnimation(SetupAt::Creation) {}

private:
    void SetupEffect() override;
    // A quarter larger than at rest.
    float targetValue = 1.25f;
};

// Turns the overrides if there are any, else the object itself.
class RotateImageAnimation final : public XuiInteractionAnimation {
    TYPE(RotateImageAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<RotateImageAnimation>& type);

public:
    RotateImageAnimation() : XuiInteractionAnimation(SetupAt::Start) {}

private:
    void SetupEffect() override;
    float rotateAmount = 45;
};

// Shakes the object it sits on, whatever the overrides say.
class VibrateAnimation final : public XuiInteractionAnimation {
    TYPE(VibrateAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<VibrateAnimation>& type);

public:
    VibrateAnimation() : XuiInteractionAnimation(SetupAt::Start) {}

private:
    void SetupEffect() override;
    float strength = 4;
};

// Works on the background unless overrides are given and has nothing to author, hence no Describe
// of its own.
class GlowAnimation final : public XuiInteractionAnimation {
    TYPE(GlowAnimation, XuiInteractionAnimation)
public:
    GlowAnimation() : XuiInteractionAnimation(SetupAt::Start) {}

private:
    void SetupEffect() override;
};

// Like the glow it falls back to the background, but its colour can be authored.
class InlineAnimation final : public XuiInteractionAnimation {
    TYPE(InlineAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<InlineAnimation>& type);

public:
    InlineAnimation() : XuiInteractionAnimation(SetupAt::Start) {}

private:
    void SetupEffect() override;
    Color targetColor = Color::Red();
};

class InlineShadowAnimation final : public XuiInteractionAnimation {
    TYPE(InlineShadowAnimation, XuiInteractionAnimation)
public:
    InlineShadowAnimation() : XuiInteractionAnimation(SetupAt::Start) {}

private:
    void SetupEffect() override;
};

// Adds outline components to the object and everything below it that draws, so it changes the
// object and not just its look.
class OutlineAnimation final : public XuiInteractionAnimation {
    TYPE(OutlineAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<OutlineAnimation>& type);

public:
    OutlineAnimation() : XuiInteractionAnimation(SetupAt::Start) {}

private:
    void SetupEffect() override;
    // Filled by the first setup and described as a field, which lets a copy reuse its own
    // outlines.
    std::vector<Ref<Outline>> outlines;
};

/// Of rich texts.
class ColorTextAnimation final : public XuiInteractionAnimation {
    TYPE(ColorTextAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<ColorTextAnimation>& type);

public:
    ColorTextAnimation() : XuiInteractionAnimation(SetupAt::Creation) {}
    // Use this to recolour at run time: it updates the field and the effect already made from it.
    void SetTargetColor(Color value);

private:
    void SetupEffect() override;
    Color targetColor = Color::Red();
};

// Without overrides it colours images only; with them, any graphic that they name.
class ColorImageAnimation final : public XuiInteractionAnimation {
    TYPE(ColorImageAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<ColorImageAnimation>& type);

public:
    ColorImageAnimation() : XuiInteractionAnimation(SetupAt::Creation) {}

private:
    void SetupEffect() override;
    Color targetColor = Color::Red();
};

// Fades canvas groups rather than single graphics, so whatever lies in a group fades together.
class FadeAnimation final : public XuiInteractionAnimation {
    TYPE(FadeAnimation, XuiInteractionAnimation)
    static void Describe(TypeBuilder<FadeAnimation>& type);

public:
    FadeAnimation() : XuiInteractionAnimation(SetupAt::Creation) {}

private:
    void SetupEffect() override;
    // An alpha, where 0 is invisible.
    float targetValue = 0;
};

/// Sounds for the pointer that comes, and for a press.
class AudioAnimation final : public PointerReaction {
    TYPE(AudioAnimation, PointerReaction)
    static void Describe(TypeBuilder<AudioAnimation>& type);

public:
    void OnPointerEnter(PointerData&) override { Play(mouseOverClip); }
    void OnPointerExit(PointerData&) override {}
    // The click sounds on release, not when the pointer goes down.
    void OnPointerUp(PointerData&) override { Play(clickClip); }
    // Selection and enabling make no sound, so these stay empty.
    void Select() override {}
    void Deselect() override {}
    void Enable() override {}
    void Disable() override {}

private:
    static void Play(const std::string& clip);
    // Names of clips, not the clips themselves; either may be empty for silence.
    std::string mouseOverClip, clickClip;
};

/// Names them all for documents.
void AddInteractionAnimations();

}
