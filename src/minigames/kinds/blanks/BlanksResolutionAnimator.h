#pragma once

#include "engine/math/Curve.h"
#include "engine/promises/Promise.h"

namespace merivo::portrait {

class BlanksPlaceholder;
class BlanksTextButton;
class BlanksTextButtonOverlay;

/// A word while the solution is shown: where it sits, and where it belongs.
class ButtonTracker final : public Shared {
    TYPE(ButtonTracker, Shared)
public:
    /// With the positions of its blanks, or -1 for none.
    ButtonTracker(Ref<BlanksTextButton> button, int currentPosition, int targetPosition,
                  const std::vector<Ref<BlanksPlaceholder>>& blanks);
    std::string ToText() const override;

    bool IsInPlaceholder() const { return currentPosition >= 0; }
    bool BelongsInPlaceholder() const { return targetPosition >= 0; }
    bool CorrectlyPlaced() const { return currentPosition == targetPosition && currentPosition >= 0; }
    /// Its way has begun.
    bool Handled() const { return handled; }
    void SetHandled() { SetOnce(handled, "Already handled"); }
    /// It had to make room.
    bool BumpedDown() const { return bumpedDown; }
    void SetBumpedDown() { SetOnce(bumpedDown, "Already moved down"); }

    const Ref<BlanksTextButton> button;
    const int currentPosition, targetPosition;
    const Ref<BlanksPlaceholder> currentPlaceholder, targetPlaceholder;

private:
    void SetOnce(bool& flag, const char* complaint) const;

    bool handled = false, bumpedDown = false;
};

/// Shows how a statement should have been filled: right words stay, the others fly to where they belong. Each blank is
/// scored on the way.
class BlanksResolutionAnimator {
public:
    using Trackers = std::vector<Ref<ButtonTracker>>;

    /// Tells in the end whether every blank held its word. Without the words it stops.
    static Promise<bool> ResolvePlaceholdersPromise(const std::vector<Ref<BlanksTextButton>>& buttons,
                                                    const std::vector<Ref<BlanksPlaceholder>>& indexedPlaceholders,
                                                    float placeholderResolveInterval);
    /// A word takes its place, then the one that it has pushed away its own, and so on.
    static Promise<> AnimateInOrder(const Ref<ButtonTracker>& current, const Trackers& all);
    static Promise<> Animate(const Ref<ButtonTracker>& element);
    static Promise<> ColorOverlayAndBezierToEnd(const Ref<BlanksTextButtonOverlay>& overlay,
                                                const Ref<ButtonTracker>& element);
    /// Out of the way of the one that comes.
    static Promise<> BumpDown(const Ref<ButtonTracker>& target, const Ref<BlanksPlaceholder>& placeholderOfTarget);

    // How a word flies.
    static constexpr float AnimationDuration = 0.8f;
    static const Curve& SpeedCurve();
    static const Curve& ScaleCurve();
    static const Curve& RotationCurve();
};

}
