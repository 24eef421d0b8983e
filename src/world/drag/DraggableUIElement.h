#pragma once

#include "engine/scene/SceneObject.h"
#include "world/drag/DragEvents.h"

namespace merivo {

class Canvas;
class CanvasGroup;

/// A part of the screen that the learner can lift out of its container and drop on a `DragDropTargetUI`. Where nobody
/// takes it, it goes back to its place.
class DraggableUIElement final : public DragEventExposerBase<PointerDragEventsCancel> {
    TYPE(DraggableUIElement, DragEventExposerBase<PointerDragEventsCancel>)
    static void Describe(TypeBuilder<DraggableUIElement>& type);

public:
    const std::string& EventLayerId() const { return eventLayerId; }
    bool IsBeingDragged() const { return isBeingDragged; }
    /// Where it was lifted from.
    const Ref<SceneObject>& PreviousParentTransform() const { return previousParent; }
    int PreviousSiblingIndex() const { return previousSiblingIndex; }
    bool IsPreviousParent(const Ref<SceneObject>& object) const { return previousParent == object; }
    void ResetParentToPrevious();

    /// Where it lives while it is dragged; none is the canvas that it is on.
    Ref<SceneObject> GetDragParent() const;
    void SetDragParent(Ref<SceneObject> value) { dragParent = std::move(value); }
    Ref<CanvasGroup> GetCanvasGroup() const;
    Ref<Canvas> ContainingCanvas() const;
    /// None without a canvas.
    UiRect* CanvasRectTransform() const;
    UiRect* RectTransform() const { return Host().Rect(); }
    bool DevUseGlobalPosition() const { return devUseGlobalPosition; }

    /// Nobody took it, and it is back.
    IPointerEvent& OnCancelDrag() { return DragEvents().OnCancelDrag(); }

protected:
    void Created() override;
    void HandleOnBeginDrag(PointerData& data) override;
    void HandleOnDrag(PointerData& data) override;
    void HandleOnEndDrag(PointerData& data) override;

private:
    std::string eventLayerId;
    bool disableWhenDropped = true, usePreciseGrab = false, devUseGlobalPosition = false;
    bool resetRotationOnGrab = true, resetScaleOnGrab = true;
    bool unparentWithWorldPositionStays = false, reparentWithWorldPositionStays = false, debug = false;
    Ref<SceneObject> dragParent;

    Ref<SceneObject> previousParent;
    Vector3 previousParentLocalPosition;
    int previousSiblingIndex = 0;
    bool ignoredLayout = false, isBeingDragged = false;
    Vector2 relativeGrabPosition;
    Vector3 relativeGrabPositionGlobal;
};

/// Takes elements that are dropped on it: of its layer, as often as it may, as many as it has room for. What it
/// refuses for its layer uses up a drop and room all the same.
class DragDropTargetUI : public DropEventExposerBase<DropEventsValidated> {
    TYPE(DragDropTargetUI, DropEventExposerBase<DropEventsValidated>)
    static void Describe(TypeBuilder<DragDropTargetUI>& type);

public:
    SceneObject& Self() const { return Host(); }
    const std::string& EventLayerId() const { return eventLayerId; }
    /// Below 0 there is no limit.
    int AllowedDropCount() const { return allowedDropCount; }
    void SetAllowedDropCount(int value) { allowedDropCount = value; }
    // For those who place elements themselves.
    void AddElement() { containedElementsCount++; }
    void RemoveElement() { containedElementsCount--; }

    IPointerEvent& OnDropSuccess() { return DragDropEvents().OnDropSuccess(); }
    IPointerEvent& OnDropFail() { return DragDropEvents().OnDropFail(); }

    /// Whether it takes what is dropped.
    virtual bool HandleOnDrop(PointerData& data);
    bool Validate(const Ref<DraggableUIElement>& element) const;
    void ChildToSelf(SceneObject& element);
    bool TryDecrementAllowedDropCount();

protected:
    void Created() override;
    void HandleOnDropInternal(PointerData& data) override;
    void HandleOnDragEnterInternal(PointerData& data) override;
    void HandleOnDragExitInternal(PointerData& data) override;

private:
    std::string eventLayerId;
    bool resetDroppedElementScale = true, parentWithWorldPositionStays = true, devDebug = false;
    int allowedDropCount = -1, containedElementsMax = 0, containedElementsCount = 0;
};

}
