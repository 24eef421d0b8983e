#pragma once

#include "gui/panels/RectTransformData.h"
#include "gui/panels/SupervisedPanelBase.h"

namespace merivo {

class Canvas;

enum class ScreenEdge { Closest, Left, Top, Right, Bottom };

/// Has several places on the screen and moves between them. It comes from beyond an edge, and leaves across one.
/// Positions are known by their number; -1 is where it is hidden.
class MultiStatePanel final : public SupervisedPanelBase {
    TYPE(MultiStatePanel, SupervisedPanelBase)
    static void Describe(TypeBuilder<MultiStatePanel>& type);

public:
    const std::vector<PanelPosition>& Positions() const { return positions; }
    void SetPositions(std::vector<PanelPosition> value) { positions = std::move(value); }
    ScreenEdge DefaultShowEdge() const { return defaultShowEdge; }
    void SetDefaultShowEdge(ScreenEdge value) { defaultShowEdge = value; }
    ScreenEdge DefaultHideEdge() const { return defaultHideEdge; }
    void SetDefaultHideEdge(ScreenEdge value) { defaultHideEdge = value; }
    /// It only fades then, in its place.
    bool DisableMoveOnShowAndHide() const { return disableMoveOnShowAndHide; }
    void SetDisableMoveOnShowAndHide(bool value) { disableMoveOnShowAndHide = value; }

    bool UseMaterialEasing() const { return useMaterialEasing; }
    void SetUseMaterialEasing(bool value) { useMaterialEasing = value; }
    Easing ShowEasing() const { return showEasing; }
    void SetShowEasing(Easing value) { showEasing = value; }
    Easing HideEasing() const { return hideEasing; }
    void SetHideEasing(Easing value) { hideEasing = value; }
    Easing MoveEasing() const { return moveEasing; }
    void SetMoveEasing(Easing value) { moveEasing = value; }
    MaterialEasing ShowMaterialEasing() const { return showMaterialEasing; }
    void SetShowMaterialEasing(MaterialEasing value) { showMaterialEasing = value; }
    MaterialEasing HideMaterialEasing() const { return hideMaterialEasing; }
    void SetHideMaterialEasing(MaterialEasing value) { hideMaterialEasing = value; }
    MaterialEasing MoveMaterialEasing() const { return moveMaterialEasing; }
    void SetMoveMaterialEasing(MaterialEasing value) { moveMaterialEasing = value; }

    int CurrentPosition() const { return currentPosition; }
    int MovingToPosition() const { return movingToPosition; }
    bool IsAnimating() const { return isAnimating; }
    /// With the old and the new position. Moves raise these alone, and none of the panel's other events.
    IEngineEvent<int, int>& MoveStart() { return moveStart; }
    IEngineEvent<int, int>& MoveComplete() { return moveComplete; }

    using SupervisedPanelBase::Hide;
    using SupervisedPanelBase::Show;
    void Show(int positionIndex) { Show(positionIndex, defaultShowEdge); }
    void Show(int positionIndex, ScreenEdge fromEdge, Action<> onComplete = {}, Transition transition = {});
    void Hide(ScreenEdge beyondEdge, Action<> onComplete = {}, Transition transition = {});
    /// Shows a hidden panel there.
    void Move(int positionIndex, Action<> onComplete = {}, Transition transition = {});
    void MoveToPosition(int positionIndex) { Move(positionIndex); }

    using SupervisedPanelBase::HideDelayed;
    using SupervisedPanelBase::ShowDelayed;
    void ShowDelayed(float delaySeconds, int positionIndex, ScreenEdge fromEdge, Action<> onComplete = {},
                     Transition transition = {});
    void HideDelayed(float delaySeconds, ScreenEdge beyondEdge, Action<> onComplete = {}, Transition transition = {});
    void MoveDelayed(float delaySeconds, int positionIndex, Action<> onComplete = {}, Transition transition = {});

    /// What comes after the last position, or before the first one.
    enum class AtEnd { WrapAround, Hide };
    void NextPosition() { NextPosition({}); }
    void NextPosition(Action<> onComplete, AtEnd atEnd = AtEnd::WrapAround, Transition transition = {});
    void PreviousPosition() { PreviousPosition({}); }
    void PreviousPosition(Action<> onComplete, AtEnd atEnd = AtEnd::WrapAround, Transition transition = {});

    /// At once, to where that position is now.
    void SyncToPosition(int positionIndex);
    const UiRect* GetPositionParent(int positionIndex) const;
    Ref<Canvas> GetCanvas() const;

    // Geometry, in pixels of the screen

    /// Where all of the panel lies out of sight, with some more units between it and the edge.
    Vector3 GetWorldPositionBeyondScreenEdge(ScreenEdge edge, float padding) const;
    /// Around all four corners of the panel.
    merivo::Rect GetBounds() const;
    /// Bends a way so that it arrives from below, or leaves downwards.
    Vector3 GetBezierControlPoint(Vector3 endPoint) const;
    /// Of the curve that bends towards `control`; ends where `t` would go beyond it.
    static Vector3 GetPoint(Vector3 start, Vector3 control, Vector3 end, float t);

protected:
    void OnInitialize() override;
    void LateUpdate() override;
    void ShowInternal(Action<> onComplete, Transition transition) override;
    void HideInternal(Action<> onComplete, Transition transition) override;

private:
    Ref<Tween> Eased(const Ref<Tween>& tween, Easing easing, MaterialEasing materialEasing) const;

    const PanelPosition& At(int positionIndex) const;
    void ApplyAnchors(int positionIndex, const RectTransformData& layout);
    void PutBeyond(ScreenEdge edge);
    ScreenEdge ClosestEdge() const;
    Ref<Tween> TweenAlongArc(Vector3 end, float seconds) const;

    void StartFade(Way way, float seconds);
    void SetAlpha(float alpha);
    /// The movement that is to be filled.
    TweenSequence& StartMovement(Action<> complete);
    void CompleteShow(const Action<>& onComplete);
    void CompleteHide(const Action<>& onComplete);
    void CompleteMove(const Action<>& onComplete);
    /// Quick steps count from where the panel is going.
    int PositionToStepFrom();

    bool useMaterialEasing = true;
    Easing showEasing = Easing::OutQuad, hideEasing = Easing::InQuad, moveEasing = Easing::InOutQuad;
    MaterialEasing showMaterialEasing = MaterialEasing::Deceleration, hideMaterialEasing = MaterialEasing::Sharp,
                   moveMaterialEasing = MaterialEasing::Standard;
    std::vector<PanelPosition> positions;
    ScreenEdge defaultShowEdge = ScreenEdge::Closest, defaultHideEdge = ScreenEdge::Closest;
    bool disableMoveOnShowAndHide = false, arcingMoves = false;
    int startShowIndex = 0;

    int hiddenFromIndex = 0, currentPosition = -1, movingToPosition = 0;
    bool isAnimating = false;
    Ref<Tween> fadeTween;
    Event<int, int> moveStart, moveComplete;
};

}
