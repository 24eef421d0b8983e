#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/UiRect.h"

namespace merivo {

enum class RectCorner { TopLeft, TopRight, BottomRight, BottomLeft };

/// A place for a rectangle, as it was authored or taken from another one. Rectangles below different parents can share
/// a place on the screen: `TransformAnchors` puts the anchors of one parent over those of another.
struct RectTransformData {
    Vector2 anchorMax, anchorMin;
    Vector3 anchoredPosition3D;
    Vector2 pivot{0.5f, 0.5f}, sizeDelta;
    Quaternion localRotation;
    Vector3 scale{1, 1, 1};
    Vector2 maximumSize;

    static RectTransformData Create(const UiRect& subject);
    static RectTransformData Create(Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot, Vector2 sizeDelta,
                                    Vector3 anchoredPosition3D, Quaternion localRotation);
    void Apply(UiRect& subject) const;
    /// Without `scale` the rectangle keeps its size, too.
    static void Apply(const RectTransformData& data, UiRect& subject, bool setAnchors, bool scale = true);
    /// Keeps the anchors of the rectangle.
    void ApplyWithoutAnchors(UiRect& subject) const;

    // The same in time; anchors don't take part.
    Ref<Tween> TweenPosition(UiRect& subject, float seconds) const;
    /// Size, rotation, pivot and scale.
    std::array<Ref<Tween>, 4> TweenShape(UiRect& subject, float seconds) const;

    /// Between its anchors in this parent.
    Vector2 GetSize(const UiRect& parent) const { return GetSize(parent, anchorMax, anchorMin, sizeDelta); }
    static Vector2 GetSize(const UiRect& parent, Vector2 anchorMax, Vector2 anchorMin, Vector2 sizeDelta);
    /// As seen from the pivot.
    Rect GetLocalRect(const UiRect& parent) const {
        return GetLocalRect(parent, pivot, anchorMax, anchorMin, sizeDelta);
    }
    static Rect GetLocalRect(const UiRect& parent, Vector2 pivot, Vector2 anchorMax, Vector2 anchorMin,
                             Vector2 sizeDelta);
    static Rect GetLocalRect(const UiRect& parent, const UiRect& other) { return Create(other).GetLocalRect(parent); }
    /// Where the pivot lies, as seen from the parent.
    Vector3 GetLocalPosition(const UiRect& parent) const;
    Vector3 GetWorldPosition(const UiRect& parent) const;
    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> GetWorldRect(const UiRect& parent) const;

    /// Of the rectangle between the anchors.
    Vector2 GetAnchorCorner(const UiRect& parent, RectCorner corner) const;
    Vector3 GetAnchorWorldPosition(const UiRect& parent, RectCorner corner) const;

    struct Anchors {
        Vector2 min, max;
    };
    /// They stay as they are where one of the parents has no rectangle.
    Anchors TransformAnchors(const UiRect* oldParent, const UiRect* newParent) const;
    void SetAnchors(const Anchors& anchors) { anchorMin = anchors.min, anchorMax = anchors.max; }
};

/// A place as documents write it: what they leave out stays as the panel itself was authored.
struct AuthoredRectData {
    AuthoredRectData() = default;
    /// With nothing left out.
    AuthoredRectData(const RectTransformData& data)
        : anchorMax(data.anchorMax),
          anchorMin(data.anchorMin),
          anchoredPosition3D(data.anchoredPosition3D),
          pivot(data.pivot),
          sizeDelta(data.sizeDelta),
          localRotation(data.localRotation),
          scale(data.scale),
          maximumSize(data.maximumSize) {}

    std::optional<Vector2> anchorMax, anchorMin;
    std::optional<Vector3> anchoredPosition3D;
    std::optional<Vector2> pivot, sizeDelta;
    std::optional<Quaternion> localRotation;
    std::optional<Vector3> scale;
    std::optional<Vector2> maximumSize;

    RectTransformData Over(const RectTransformData& panel) const;

    static void Describe(TypeBuilder<AuthoredRectData>& type);
};

/// What moves its object between places that follow from one, its home: there it was authored.
class IHasHome {
    INTERFACE(IHasHome)

    virtual RectTransformData Home() const = 0;
    /// A move that is under way ends at once, where it leads from there.
    virtual void SetHome(const RectTransformData& value) = 0;
};

/// A place that was authored, or that follows a rectangle elsewhere on the screen.
struct PanelPosition {
    PanelPosition() = default;
    explicit PanelPosition(const RectTransformData& positionData) : positionData(positionData) {}
    /// Follows the rectangle, or stays where that is now.
    PanelPosition(const Ref<UiRect>& rectTransform, bool useAsTarget);

    bool useSyncTarget = false;
    AuthoredRectData authored;
    std::optional<RectTransformData> positionData; ///< before it is known, the panel takes the authored one
    Ref<UiRect> positionTarget;

    RectTransformData GetRectData() const;

    static void Describe(TypeBuilder<PanelPosition>& type);
};

}
