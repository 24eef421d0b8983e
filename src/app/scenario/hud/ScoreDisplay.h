#pragma once

#include "app/AppUtils.h"
#include "app/scenario/lifecycle/ModuleEvent.h"
#include "binding/Observable.h"
#include "engine/ui/Graphic.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

class FloatyScoreNotification;

/// Fills while points float up, and flashes when they are gained.
class ScoreBar final : public ObservableComponent {
    TYPE(ScoreBar, ObservableComponent)
    static void Describe(TypeBuilder<ScoreBar>& type);

public:
    // Of the one in the scene, now or when it comes.
    static void SetColor(Color color);
    /// In place of what it has counted.
    static void ShowScore(int score);
    /// For bars that have a `UIGradient`.
    static void SetGradient(Color left, Color right);
    /// What a bar of this colour lights up in.
    static Color CalculateBarFlashColor(Color color) { return color + (Color::White() - color) * 0.2f; }

    int CurrentScore() const { return currentScore; }
    void SetScore(int score);
    void ResetScore(int newMaxScore);
    /// From 0 to 1.
    void SetMaskSize(float value);
    void FlashBar();
    void HandleModuleSelected(const ModuleEvent::Selected& message);
    void HandleScoreNotification(const FloatyScoreNotification& message);

protected:
    void Created() override;
    void Started() override;

private:
    int maxScore = 1000;
    IntObservable currentScore;
    Ref<UiRect> mask, scoreTransform;
    Ref<Graphic> bar;
    Ref<Tween> filling, flash;
};

/// Each star that is gained flies to its place.
class ScoreStarDisplay final : public Component {
    TYPE(ScoreStarDisplay, Component)
    static void Describe(TypeBuilder<ScoreStarDisplay>& type);

public:
    void SetStars(int starCount);

private:
    void Fly(int star);
    void Land(int star);
    /// What has changed during the flight shows now.
    void EndFlight();

    std::vector<Ref<XuiShowable>> stars;
    Ref<XuiMovable> movingStar; ///< with the places "Big" and one for each star
    std::string starGain;
    bool isAnimating = false;
    int previousStarCount = 0;
};

/// Bubbles that drift along the score bar.
class ScoreBarBubbleSpawner final : public Component {
    TYPE(ScoreBarBubbleSpawner, Component)
    static void Describe(TypeBuilder<ScoreBarBubbleSpawner>& type);

protected:
    void Created() override;
    void Started() override;

private:
    void Spawn();

    Ref<Graphic> bubbleTemplate;
    FloatRange alphaRange{0.1f, 0.5f}, scaleRange{0.5f, 1}, durationRange{5, 15};
};

/// Earns points on request, to see how they look.
class ScoreTester final : public Component {
    TYPE(ScoreTester, Component)
    static void Describe(TypeBuilder<ScoreTester>& type);

public:
    void Test(int value);
};

}
