#pragma once

#include "binding/scene/IInitializable.h"
#include "engine/time/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Toggle.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

/// Keeps its rectangle clear of notches and bars.
class SafeAreaScaler final : public Component {
    TYPE(SafeAreaScaler, Component)
    static void Describe(TypeBuilder<SafeAreaScaler>& type);

public:
    static Rect GetSafeArea();

protected:
    void Created() override { Apply(); }
    void Update() override { Apply(); }

private:
    void Apply();
    Rect lastSafeArea;
};

/// Has a layout give a picture the room that its proportions need.
class SpriteLayoutFitter final : public Component {
    TYPE(SpriteLayoutFitter, Component)
    static void Describe(TypeBuilder<SpriteLayoutFitter>& type);

public:
    enum class LayoutDimension { Width = 0, Height = 1 };

protected:
    void Started() override;

private:
    LayoutDimension layoutDimension = LayoutDimension::Width;
};

/// A dot for each slide; that of the present one stands out.
class SlideShowIndicators final : public Component, public IInitializable {
    TYPE(SlideShowIndicators, Component)
    static void Describe(TypeBuilder<SlideShowIndicators>& type);

public:
    void Initialize() override;

protected:
    void Started() override;

private:
    void HandleSlideChanged(int index);
    void SetActiveIndex(int index);

    Ref<XuiMovableSlideShow> slideShow;
    Ref<CornerImage> indicatorTemplate;
    std::vector<Ref<CornerImage>> indicators;
    bool isInitialized = false;
    int activeIndex = -1;
};

/// Shows a toggle as a switch: its knob slides, and its ground takes the colour of the theme.
class Switch final : public Component {
    TYPE(Switch, Component)
    static void Describe(TypeBuilder<Switch>& type);

public:
    static constexpr float SidePadding = 8, TweenTime = 0.12f;
    static Color GetColor(bool isOn);
    void SetSwitch(bool isOn);

protected:
    void Created() override;

private:
    Ref<UiRect> pin;
    Ref<CornerImage> background;
    Ref<Toggle> toggle;
    Ref<Tween> currentTween;
};

/// Lets a score light up and jump when listeners call `DoBlink`.
class TextBlinkEffect final : public Component {
    TYPE(TextBlinkEffect, Component)
    static void Describe(TypeBuilder<TextBlinkEffect>& type);

public:
    void DoBlink();

protected:
    void Created() override;

private:
    Color blinkColor = Color::Green();
    Vector3 punchScale{0.4f, 0.4f, 0.4f};
    float punchDuration = 0.4f;
    Ref<RichTextUi> localTextMesh;
    Color defaultColor;
    bool inScoreAnimation = false;
};

/// Shows the links of the text beside it as such, and opens them.
class HyperlinkCatcher final : public Component, public IPointerClick {
    TYPE(HyperlinkCatcher, Component)
    static void Describe(TypeBuilder<HyperlinkCatcher>& type);

public:
    void OnPointerClick(PointerData& data) override;

protected:
    void Created() override;
    void Started() override { StyleLinks(); }
    void Update() override;

private:
    void HandleRebuilt(const Ref<RichTextUi>& text);
    void StyleLinks();

    std::vector<Ref<UiRect>> keyPlaces; ///< lie over the links, so that keys reach them
    bool hasMoved = false;
};

/// Ctrl, Shift and R hide the interface from testers who take pictures.
class UiHider final : public Component {
    TYPE(UiHider, Component)
    static void Describe(TypeBuilder<UiHider>& type);

protected:
    void Update() override;

private:
    Ref<Canvas> canvas;
};

}
