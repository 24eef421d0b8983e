#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/UiRect.h"

namespace merivo {

class ScrollView;

/// Brings elements of the scroll view beside it into view, the one that keys have selected by itself.
class ScrollRectSnapper final : public Component {
    TYPE(ScrollRectSnapper, Component)
    static void Describe(TypeBuilder<ScrollRectSnapper>& type);

public:
    // At once
    void RevealElement(const Ref<UiRect>& element);
    void RevealElementCentered(const Ref<UiRect>& element);
    // With a short movement
    void ScrollToElement(const Ref<UiRect>& element) { ScrollTo(element, false); }
    void ScrollToElementCentered(const Ref<UiRect>& element) { ScrollTo(element, true); }

    /// For short ways; the longest one takes four times as long.
    float AnimationDuration() const { return animationDuration; }
    void SetAnimationDuration(float seconds) { animationDuration = seconds; }
    bool TrackSelectedItem() const { return trackSelectedItem; }
    void SetTrackSelectedItem(bool value) { trackSelectedItem = value; }
    bool CenteredTracking() const { return centeredTracking; }
    void SetCenteredTracking(bool value) { centeredTracking = value; }

protected:
    void Created() override;
    void Update() override;

private:
    void TrackSelectedObject();
    void ScrollTo(const Ref<UiRect>& element, bool center);
    Ref<Tween> MoveContent(int axis, float delta, float seconds);

    Ref<ScrollView> scrollRect;
    int previouslySelectedInstanceId = 0;
    Ref<Tween> horizontalMovement, verticalMovement;
    bool trackSelectedItem = false, centeredTracking = false;
    float animationDuration = 0.1f;
};

}
