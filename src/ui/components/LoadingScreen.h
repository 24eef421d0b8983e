#pragma once

#include "binding/Observable.h"
#include "binding/scene/TemplateSingleton.h"
#include "engine/drawing/Sprite.h"
#include "engine/promises/Promise.h"

namespace merivo {

class XuiShowable;

/// How the loading screen looks for once.
struct LoadingScreenConfig {
    Ref<Sprite> backgroundImage;
    Color backgroundColor;
    std::string loadingText;
    Color loadingTextColor, loadingBarColor;
    bool showWidget = false;
};

/// Covers everything while scenes and content load, and shows how far they are.
class LoadingScreen final : public TemplateSingleton<LoadingScreen> {
    TYPE(LoadingScreen, TemplateSingleton<LoadingScreen>)
    static void Describe(TypeBuilder<LoadingScreen>& type);

public:
    bool IsTransient() const override { return false; }

    // Each resolves at the end of the transition, also for those who ask while it runs, and at once when there is
    // nothing to do.
    static Promise<> Show(const std::optional<LoadingScreenConfig>& config = {});
    static Promise<> Hide();
    static bool IsShown();
    /// At once when it isn't there. Scenes that are changed behind it don't matter.
    static void WhenGone(Action<> next);
    static void SetDefaultConfig(LoadingScreenConfig config);

    /// On the same object.
    const Ref<XuiShowable>& Panel();

    /// From 0 to 1.
    float CurrentLoadingProgress() const { return currentLoadingProgress; }
    std::string LoadingText() const { return loadingText; }
    Color LoadingTextColor() const { return loadingTextColor; }
    Ref<Sprite> BackgroundImage() const { return backgroundImage; }
    bool HasBackgroundImage() const { return backgroundImage.Value() != nullptr; }
    Color BackgroundColor() const { return backgroundColor; }
    Color LoadingBarColor() const { return loadingBarColor; }
    bool ShowWidget() const { return showWidget; }

protected:
    void Initialize() override;
    void OnAwake() override {}
    void OnDestroyed() override {}
    void Update() override;

private:
    Promise<> Cover(bool show);
    void Apply(const LoadingScreenConfig& config);

    bool useConfig = false;
    bool saysLoading = false; ///< in place of the text that was asked for
    Ref<XuiShowable> panel;
    Promise<> transition; ///< the last one
    FloatObservable currentLoadingProgress;
    StringObservable loadingText;
    ColorObservable loadingTextColor{Color::White()}, backgroundColor{Color::Black()};
    ColorObservable loadingBarColor{Color(33 / 255.0f, 200 / 255.0f, 214 / 255.0f, 1)};
    SpriteObservable backgroundImage{{}, DependentProperties{"HasBackgroundImage"}};
    BoolObservable showWidget{true};
};

/// Turns its object.
class LoadingWidgetSpinner final : public Component {
    TYPE(LoadingWidgetSpinner, Component)
    static void Describe(TypeBuilder<LoadingWidgetSpinner>& type);

protected:
    void Update() override;

private:
    Vector3 rotation; ///< turns a second about each axis
};

}
