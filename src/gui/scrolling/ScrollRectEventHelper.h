/*
 * Holds a normalized scroll position as two observable floats, one for each axis, and four edge
 * objects with an at-edge flag and their events. A position near 1 counts as the top and one near
 * 0 as the bottom, within a tolerance. The edge objects belong to the helper, so references handed
 * out by its getters are good for as long as the helper lives.
 */
#pragma once

#include "binding/Observable.h"
#include "foundation/events/EngineEvents.h"

namespace merivo {

class ScrollView;

/// What happens at one edge of a scroll view.
class IScrollRectEdgeEvents {
public:
    virtual ~IScrollRectEdgeEvents() = default;
    virtual IEngineEvent<>& OnScrolledToEdge() = 0;
    virtual IEngineEvent<>& OnScrolledFromEdge() = 0;
    virtual IEngineEvent<bool>& OnScrolledToEdgeChanged() = 0;
};

// The getters narrow the fields to the interface, so listeners can subscribe without depending on
// this class, while its holder also has the flag and UpdateState.
class ScrollRectEdgeEvents final : public IScrollRectEdgeEvents {
public:
    IEngineEvent<>& OnScrolledToEdge() override { return onScrolledToEdge; }
    IEngineEvent<>& OnScrolledFromEdge() override { return onScrolledFromEdge; }
    IEngineEvent<bool>& OnScrolledToEdgeChanged() override { return onScrolledToEdgeChanged; }
    bool IsAtEdge() const { return currentState; }

    enum class Tell { Changes, Always };
    void UpdateState(bool newState, Tell tell = Tell::Changes);

    static void Describe(TypeBuilder<ScrollRectEdgeEvents>& type);

private:
    Event<> onScrolledToEdge, onScrolledFromEdge;
    EngineBoolEvent onScrolledToEdgeChanged;
    // Starts as false, so IsAtEdge says no at first, even for a view that begins at this edge.
    bool currentState = false;
};

/// Offers the position of the scroll view beside it to bindings, and tells when an edge is reached or left.
class ScrollRectEventHelper final : public ObservableComponent {
    TYPE(ScrollRectEventHelper, ObservableComponent)
    static void Describe(TypeBuilder<ScrollRectEventHelper>& type);

public:
    float NormalizedVerticalPosition() const { return normalizedVerticalPosition; }
    void SetNormalizedVerticalPosition(float value) {
        // The property name goes along as plain text, so the compiler won't notice when it and the
        // method are no longer called the same.
        normalizedVerticalPosition.Set(this, value, "NormalizedVerticalPosition");
    }
    float NormalizedHorizontalPosition() const { return normalizedHorizontalPosition; }
    void SetNormalizedHorizontalPosition(float value) {
        normalizedHorizontalPosition.Set(this, value, "NormalizedHorizontalPosition");
    }
    ScrollRectEdgeEvents& TopEdge() { return topEdge; }
    ScrollRectEdgeEvents& BottomEdge() { return bottomEdge; }
    ScrollRectEdgeEvents& LeftEdge() { return leftEdge; }
    ScrollRectEdgeEvents& RightEdge() { return rightEdge; }

    void OnScrollChanged(Vector2 normalizedPosition);

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    using Tell = ScrollRectEdgeEvents::Tell;
    // With the default tolerance of 0.05 the top begins at about 0.95: 0.97 is at the top, 0.9 is
    // not. The absolute value lets a negative tolerance work like a positive one.
    bool IsAtTop(float position) const { return position >= 1 - std::abs(normalizedTolerance.y); }
    // The mirror image of IsAtTop: 0.03 is at the bottom, 0.2 is not. From a tolerance of 0.5 on,
    // a position in the middle is at both edges.
    bool IsAtBottom(float position) const { return position <= std::abs(normalizedTolerance.y); }
    void UpdateVertical(float position, Tell tell);
    void WriteVerticalScrollbar(bool isThere) const;
    void UpdateHorizontal(float position, Tell tell);

    Ref<ScrollView> scrollRect;
    FloatObservable normalizedVerticalPosition, normalizedHorizontalPosition;
    // In the same normalized units as the position, not in pixels; y is the one for top and
    // bottom.
    Vector2 normalizedTolerance{0.05f, 0.05f};
    ScrollRectEdgeEvents topEdge, bottomEdge, leftEdge, rightEdge;
    /// Views that can't scroll are at both of their edges.
    bool useScrollbarDetection = false;
    // Empty is a third state beside true and false: nothing has been noted for that axis yet.
    std::optional<bool> hadVerticalScrollbar, hadHorizontalScrollbar;
};

}
