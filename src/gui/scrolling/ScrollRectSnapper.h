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
    void ScrollToElement(const Ref<UiRect>& element) { ScrollToElement(element, false); }
    void ScrollToElement(const Ref<UiRect>& element, bool center);
    void ScrollToElementCentered(const Ref<UiRect>& element) { ScrollToElement(element, true); }
    /// To what keys have selected, once for each.
    void TrackSelectedObject();

    /// Moves the content along one axis, 0 or 1, for as long as the target is there. None while it moves already.
    Ref<Tween> TweenContentLocalAxis(const Ref<UiRect>& target, float delta, float duration, int axis);
    static float EaseOutCubic(float t, float initValue, float deltaValue, float duration);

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
    Ref<ScrollView> scrollRect;
    int previouslySelectedInstanceId = 0;
    std::vector<Ref<Tween>> axisMovements = std::vector<Ref<Tween>>(2);
    bool trackSelectedItem = false, centeredTracking = false;
    float animationDuration = 0.1f;
};

}
