#pragma once

#include "gui/panels/SlidingPanel.h"

namespace merivo {

/// A side of the screen, as the place from which something comes or to which it goes.
enum class OffscreenPosition { None, Right, Left, Bottom, Top };
OffscreenPosition Opposite(OffscreenPosition origin);

enum class FlipDirection { None, Horizontal, Vertical };

/// Fills the space between its anchors, and slides there from one side of the screen.
class FullscreenPanel final : public SlidingPanel {
    TYPE(FullscreenPanel, SlidingPanel)
    static void Describe(TypeBuilder<FullscreenPanel>& type);

public:
    OffscreenPosition OffScreenOrigin() const { return offScreenOrigin; }
    void SetOffScreenOrigin(OffscreenPosition value) { offScreenOrigin = value; }
    /// The side to which it leaves; without one it goes back to where it came from.
    OffscreenPosition OffScreenTarget() const { return offScreenTarget; }
    void SetOffScreenTarget(OffscreenPosition value) { offScreenTarget = value; }
    FlipDirection GetFlipDirection() const { return flipDirection; }
    void SetFlipDirection(FlipDirection value) { flipDirection = value; }

    // In the panel's own time, in spite of their names.
    void ShowInstant() { Show(); }
    void HideInstant() { Hide(); }

protected:
    /// It lies where it is shown until it has come for the first time.
    void OnInitialize() override;
    /// Out of sight, it stays so when the screen changes.
    void RectChanged() override;
    bool FadesOut() const override { return useTransitionFade; }
    void Move(TweenSequence& movement, const Journey& journey) override;
    void Place(Way way) override;
    void Complete(Way way, const Action<>& onComplete) override;

private:
    void FillPlace();
    void PutBeyond(OffscreenPosition position);
    /// Where the panel lies out of sight on this side; in its place for none.
    Vector2 PlaceBeyond(OffscreenPosition side) const;
    Quaternion HiddenRotation() const;

    bool useTransitionFade = false;
    OffscreenPosition offScreenOrigin = OffscreenPosition::None, offScreenTarget = OffscreenPosition::None;
    FlipDirection flipDirection = FlipDirection::None;
    OffscreenPosition side = OffscreenPosition::None; ///< where it is, or comes from; none while it is in its place
    Vector2 anchorMin, anchorMax;                     ///< as authored; whoever comes from a side gets them back
};

}
