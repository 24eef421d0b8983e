#pragma once

#include <array>
#include <optional>

#include "engine/math/Rect.h"
#include "engine/scene/Component.h"
#include "engine/ui/LayoutState.h"

namespace merivo {

class Camera;
class Canvas;
class CanvasGroup;
class Graphic;
class Mask;

/// What an object contributes to the picture of its canvas.
struct UiParts {
    Canvas* canvas = nullptr;
    CanvasGroup* group = nullptr;
    Graphic* graphic = nullptr;
    Mask* mask = nullptr;
};

/// The place of an object in a user interface: a rectangle between two anchors of its parent's rectangle.
/// Every write brings all derived values up to date at once.
class UiRect final : public Component {
    TYPE(UiRect, Component)
    static void Describe(TypeBuilder<UiRect>& type);

public:
    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    Vector2 SizeDelta() const { return sizeDelta; }
    /// However large the parent is; 0 sets no limit.
    Vector2 MaximumSize() const { return maximumSize; }
    /// Of the pivot, from its anchor.
    Vector3 AnchoredPosition() const { return anchoredPosition; }
    Vector2 OffsetMin() const { return anchoredPosition.Flat() - sizeDelta * pivot; }
    Vector2 OffsetMax() const { return anchoredPosition.Flat() + sizeDelta * (Vector2{1, 1} - pivot); }

    // Moving an anchor or the pivot keeps the anchored position and the size delta, so the rectangle itself moves.
    void SetAnchorMin(Vector2 value) { Set(anchorMin, value); }
    void SetAnchorMax(Vector2 value) { Set(anchorMax, value); }
    void SetPivot(Vector2 value) { Set(pivot, value); }
    void SetSizeDelta(Vector2 value) { Set(sizeDelta, value); }
    void SetMaximumSize(Vector2 value) { Set(maximumSize, value); }
    void SetAnchoredPosition(Vector3 value) { Set(anchoredPosition, value); }
    /// The width (0) or height (1), whatever the anchors are; the pivot stays where it is.
    void SetSize(int axis, float value);
    void SetOffsetMin(Vector2 value);
    void SetOffsetMax(Vector2 value);

    /// Where one reads from right to left: all that lies below it is as in a mirror, on the other side of its parent.
    /// Only places are turned round, so texts and pictures stay as they are. A mirror in a mirror shows all as it was.
    void SetMirrorsContent(bool value);
    bool MirrorsContent() const { return mirrorsContent != IsMirrored(); }
    /// It is seen in a mirror: what is said here of left is true of right.
    bool IsMirrored() const;
    /// The pivot on the screen.
    Vector2 SeenPivot() const;
    /// By so much on the screen.
    void Move(Vector2 way);

    Vector2 Size() const;
    /// As seen from the pivot.
    merivo::Rect Rect() const;
    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> LocalCorners() const;
    std::array<Vector3, 4> WorldCorners() const;

    Vector3 LocalPosition() const;
    void SetLocalPosition(Vector3 value);

    // Where a point of the screen lies on the plane of the rectangle; none when it is seen from the side. Overlay
    // canvases take no camera, the others the one that shows them.
    std::optional<Vector2> ScreenToLocal(Vector2 point, const Camera* camera = nullptr) const;
    std::optional<Vector3> ScreenToWorld(Vector2 point, const Camera* camera = nullptr) const;

    /// The components themselves keep it, while they are enabled.
    UiParts parts;
    LayoutState layout;
    /// For what glides, such as the content of a scroll view: on the screen it moves by whole pixels, so that the
    /// distances within it stay as they are.
    void SetMovesAsOne(bool value) { movesAsOne = value; }
    bool MovesAsOne() const { return movesAsOne; }

protected:
    void Enabled() override;
    void Disabled() override;
    void ChildrenChanged() override;

private:
    friend class SceneObject;
    friend class Layout;

    /// Makes the layout stale where sizes are not those that it knows.
    static void FindResized();
    /// Components hear when the size of their rectangle is not what it was. False when there was nothing to tell.
    static bool TellChanges();

    template <class T>
    void Set(T& member, T value) {
        if (member == value) return;
        member = value;
        Changed();
    }
    void Changed();
    void MarkStale();
    void Announce();
    /// Keeps the place that the object had before it got a rectangle.
    void StartFrom(Vector3 localPosition) { anchoredPosition = localPosition; }
    void Refresh() const;
    Vector3 Seen(Vector3 offset) const { return {IsMirrored() ? -offset.x : offset.x, offset.y, offset.z}; }
    const UiRect* Parent() const;
    Vector2 ParentSize() const;
    /// From the parent's pivot to the point between the anchors that the anchored position counts from.
    Vector2 Reference() const;

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, sizeDelta{100, 100}, maximumSize;
    Vector3 anchoredPosition;
    mutable Vector2 size;
    mutable bool isStale = true, isMirrored = false;
    bool mirrorsContent = false, isAnnounced = false, movesAsOne = false;
    std::optional<Vector2> toldSize;
};

void FillParent(UiRect& rect);

}
