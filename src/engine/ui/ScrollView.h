#pragma once

#include "engine/events/Event.h"
#include "engine/input/PointerHandlers.h"
#include "engine/ui/UiRect.h"

namespace merivo {

class ScrollBar;

/// What happens at the ends of the content.
enum class ScrollMovement {
    Unrestricted, ///< there are none
    Elastic,      ///< it gives way a little and springs back
    Clamped       ///< it stops
};

/// Moves its content under the finger, and lets it glide on. Positions are shares of the way: 0 is left and bottom, 1
/// is right and top; content that fits is at 0.
class ScrollView final : public Component,
                         public IPotentialDrag,
                         public IBeginDrag,
                         public IDrag,
                         public IEndDrag,
                         public IScroll {
    TYPE(ScrollView, Component)
    static void Describe(TypeBuilder<ScrollView>& type);

public:
    const Ref<UiRect>& Content() const { return content; }
    void SetContent(const Ref<UiRect>& value);
    /// The parent of the content, through which it is seen.
    Ref<UiRect> Viewport() const;

    bool IsHorizontal() const { return isHorizontal; }
    void SetHorizontal(bool value) { isHorizontal = value; }
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value) { isVertical = value; }
    ScrollMovement Movement() const { return movement; }
    void SetMovement(ScrollMovement value) { movement = value; }

    Vector2 Position() const { return {HorizontalPosition(), VerticalPosition()}; }
    void SetPosition(Vector2 value);
    float HorizontalPosition() const { return PositionAlong(0); }
    void SetHorizontalPosition(float value) { SetPositionAlong(0, value); }
    float VerticalPosition() const { return PositionAlong(1); }
    void SetVerticalPosition(float value) { SetPositionAlong(1, value); }

    /// Moves the content as little as it takes to see this part of it.
    void Reveal(const UiRect& part);

    /// Of the content, in its units a second.
    Vector2 Velocity() const;
    void SetVelocity(Vector2 value) { velocity = value; }
    /// Ends the gliding. Whoever moves the content by code calls this too.
    void Stop() { velocity = {}; }

    /// With the new position, once after each step in which the content has moved, whoever moved it.
    Event<Vector2>& Changed() { return changed; }

    /// Active only while there is something to scroll.
    const Ref<ScrollBar>& VerticalBar() const { return verticalBar; }

    void OnPotentialDrag(PointerData& data) override;
    bool WantsDrag(const PointerData& data) const override;
    void OnBeginDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;
    void OnEndDrag(PointerData& data) override;
    void OnScroll(PointerData& data) override;

    /// The engine's call: all enabled views go on gliding, and report that they moved.
    static void StepAll();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    /// What the view and its content cover along one axis, in the space of the view.
    struct Extent {
        float view, viewSize, content, contentSize, pivot;
        float Hidden() const { return contentSize - viewSize; }
    };
    Extent ExtentAlong(int axis) const;
    bool Scrolls(int axis) const { return axis == 0 ? isHorizontal : isVertical; }
    float PositionAlong(int axis) const;
    void SetPositionAlong(int axis, float value);
    /// How far the content would be out of its range if it moved by `shift`; the sign tells to which side.
    float Beyond(int axis, float shift = 0) const;
    void MoveContent(int axis, float shift);

    /// By the wheel. What it uses is gone from `way`.
    void Turn(Vector2& way);
    void Catch(PointerData& data);
    bool IsHeld() const;
    std::optional<Vector2> ToView(Vector2 point) const;

    void Step(float seconds);
    void AimAtElement();
    void FollowSize(int axis);
    void Glide(int axis, float seconds);
    void ShowBar(const Ref<ScrollBar>& bar, int axis);
    void Report();

    Ref<UiRect> content;
    Ref<ScrollBar> horizontalBar, verticalBar;
    bool isHorizontal = true, isVertical = true;
    ScrollMovement movement = ScrollMovement::Elastic;
    float wheelStep = 60; ///< for one notch
    bool snaps = false;   ///< a row that a finger lets go comes to rest where one of its elements begins
    Event<Vector2> changed;

    Vector2 velocity;
    Ref<PointerData> pointer; ///< the last one that held the content
    bool isDragging = false, isLetGo = false;
    Vector2 pointerStart;
    Vector2 freeContent; ///< where the content was at that moment, had its ends not held it back
    Vector2 draggedTo;   ///< where the pointer has put it

    std::optional<float> knownHidden[2];
    bool wasBeyond[2] = {false, false};
    /// The position of the content and its share of the way, as the last event told them.
    std::optional<std::pair<Vector2, Vector2>> reported;
};

}
