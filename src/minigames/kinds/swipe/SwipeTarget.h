#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/ui/Image.h"
#include "minigames/framework/landscape/MediaElementView.h"

namespace merivo {

class CanvasGroup;
class SwipeMinigameSelectionView;

/// One of the two sides, with its hint.
class SwipeMinigameTarget final : public MediaElementView, public IPointerEnter, public IPointerExit {
    TYPE(SwipeMinigameTarget, MediaElementView)
    static void Describe(TypeBuilder<SwipeMinigameTarget>& type);

public:
    /// A new round of cards, which are those of this view.
    void Begin(const Ref<SwipeMinigameSelectionView>& newView);
    /// Shows where to click before the start.
    void FlashCrosshairs();
    void StopCrosshairs();
    /// Stands out while there is something to point at.
    void IndicatorTween(const SceneObject* something);
    void SetHovered(bool value);

    void HighlightGradient() { Tint(Color::White(), 0.2f); }
    void DoNormalGradient() { Tint(OriginalColor, 0.2f); }
    void ShowGreenGradient();
    void ShowRedGradient();
    /// This card belonged here, and nobody brought it. Its side shows it, since the next one is on its way by then.
    void ShowMissed(const merivo::MediaElement& card);

    void OnPointerEnter(PointerData&) override { SetHovered(true); }
    void OnPointerExit(PointerData&) override { SetHovered(false); }

protected:
    void Started() override { SetHovered(false); }
    void Update() override;

private:
    static constexpr Color OriginalColor = Color32{255, 255, 255, 200};
    Ref<Tween> Tint(Color color, float seconds);
    void Flash(bool isRight);

    Ref<Image> gradientBack, image;
    Ref<CanvasGroup> crossHair;
    Ref<MediaElementView> missedCard;
    Ref<SwipeMinigameSelectionView> view;
    bool hovered = false;
    std::optional<bool> indicated; ///< what the indicator shows, or is on its way to
    Ref<Tween> crosshairFlashing, gradient;
};

}
