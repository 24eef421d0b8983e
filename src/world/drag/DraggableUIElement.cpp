/*
 * Lifts an interface element out of its parent, lets it follow the pointer, and hands it to a drop
 * target or puts it back. The element remembers its parent, local position and sibling index when
 * the drag begins. A target that accepts it makes it a child of its own and sets isUsed in the
 * pointer data. The end of the drag reads that flag, so the drop has to be delivered before it.
 * Targets keep a count of their elements, which the element lowers when lifted and raises again
 * when it returns.
 */
#include "world/drag/DraggableUIElement.h"

#include "engine/log/Console.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutElement.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

void DraggableUIElement::Describe(TypeBuilder<DraggableUIElement>& type) {
    using Self = DraggableUIElement;
    // The drag handlers use the canvas group and the rect without a null check, so both must be on
    // the object.
    type.AtMostOnePerObject()
        .Needs<UiRect, CanvasGroup>()
        .Field("eventLayerId", &Self::eventLayerId)
        .Field("disableWhenDropped", &Self::disableWhenDropped)
        .Field("usePreciseGrab", &Self::usePreciseGrab)
        .Field("devUseGlobalPosition", &Self::devUseGlobalPosition)
        .Field("resetRotationOnGrab", &Self::resetRotationOnGrab)
        .Field("resetScaleOnGrab", &Self::resetScaleOnGrab)
        .Field("unparentWithWorldPositionStays", &Self::unparentWithWorldPositionStays)
        .Field("reparentWithWorldPositionStays", &Self::reparentWithWorldPositionStays)
        .Field("debug", &Self::debug)
        .Field("dragParent", &Self::dragParent)
        .Refers(&Self::previousParent);
}

void DraggableUIElement::Created() { eventLayerId = Trim(eventLayerId); }

Ref<Canvas> DraggableUIElement::ContainingCanvas() const { return Host().FindAbove<Canvas>(Inactive::Include); }
Ref<CanvasGroup> DraggableUIElement::GetCanvasGroup() const { return GetComponent<CanvasGroup>(); }

UiRect* DraggableUIElement::CanvasRectTransform() const {
    auto canvas = ContainingCanvas();
    return canvas ? canvas->Host().Rect() : nullptr;
}

// An explicit parent wins over the canvas. With neither, the result is empty and the element stays
// under its old parent during the drag.
Ref<SceneObject> DraggableUIElement::GetDragParent() const {
    if (dragParent) return dragParent;
    auto canvas = ContainingCanvas();
    return canvas ? &canvas->Host() : nullptr;
}

void DraggableUIElement::HandleOnBeginDrag(PointerData& data) {
    if (debug) Console::Log("HandleOnBeginDrag()", this);
    isBeingDragged = true;
    // The old place has to be noted before SetParent below, which changes all three values.
    previousParent = Host().Parent();
    previousParentLocalPosition = Host().LocalPosition();
    previousSiblingIndex = Host().SiblingIndex();
    data.usesDragThreshold = true;
    // The container is searched for upwards from the present place, so this too must come before
    // the new parent is set.
    if (auto container = Host().FindAbove<DragDropTargetUI>()) container->RemoveElement();
    if (auto parent = GetDragParent())
        Host().SetParent(parent.Get(), unparentWithWorldPositionStays ? Keep::WorldPlacement : Keep::LocalPlacement);
    if (resetScaleOnGrab) Host().SetLocalScale({1, 1, 1});
    if (resetRotationOnGrab) Host().SetLocalRotation({});
    // Measured after parent, scale and rotation have changed, since the local point under the
    // pointer depends on them.
    if (usePreciseGrab) {
        if (auto point = RectTransform()->ScreenToLocal(data.position, data.pressCamera.Get())) {
            relativeGrabPosition = *point;
            // The world offset from the pivot to the grabbed point. With the pivot at (10, 0) and
            // the grab at (12, 1) it is (2, 1); a pointer at (20, 5) then puts the pivot at (18,
            // 4), and the grabbed point stays under it.
            relativeGrabPositionGlobal = Host().ToWorld(Vector3(*point)) - Host().Position();
        }
    }
    GetCanvasGroup()->SetBlocksRays(false); // what lies below is to get the drop
    if (auto layout = GetComponent<LayoutElement>()) {
        // Kept so that the end of the drag restores what was set before, even if the element
        // already ignored its layout.
        ignoredLayout = layout->IgnoresLayout();
        layout->SetIgnoresLayout(true);
    }
}

void DraggableUIElement::HandleOnDrag(PointerData& data) {
    const Camera* camera = data.pressCamera.Get();
    // Works in world space and needs no canvas; the other way below takes the pointer in canvas
    // coordinates as the local position.
    if (devUseGlobalPosition) {
        if (auto place = RectTransform()->ScreenToWorld(data.position, camera))
            Host().SetPosition(usePreciseGrab ? *place - relativeGrabPositionGlobal : *place);
        return;
    }
    auto* canvas = CanvasRectTransform();
    // Without a canvas, or when the pointer gives no point on it, the element keeps its position
    // until the next drag event.
    if (auto point = canvas ? canvas->ScreenToLocal(data.position, camera) : std::nullopt)
        Host().SetLocalPosition(Vector3(usePreciseGrab ? *point - relativeGrabPosition : *point));
}

void DraggableUIElement::HandleOnEndDrag(PointerData& data) {
    if (debug) Console::Log("HandleOnEndDrag() Event.Used? = " + Value(data.isUsed).ToText(), this);
    isBeingDragged = false;
    // Undone on both ways out, accepted or not, or the element could not be hit by the pointer
    // again.
    GetCanvasGroup()->SetBlocksRays(true);
    if (auto layout = GetComponent<LayoutElement>()) layout->SetIgnoresLayout(ignoredLayout);
    // The target has already given it a new parent, so nothing is put back. With
    // disableWhenDropped this component is switched off and can be enabled again from outside.
    if (data.isUsed) return SetEnabled(!disableWhenDropped);

    if (debug) Console::Log(Host().Name() + ": Drag cancelled", this);
    // Makes up for the RemoveElement at the start of the drag, as the element goes back to where
    // it was counted.
    if (auto container = previousParent ? previousParent->GetComponent<DragDropTargetUI>() : nullptr)
        container->AddElement();
    ResetParentToPrevious();
    // Sent last, so listeners find the element in its old place.
    DragEvents().OnCancelDrag().Invoke(&data);
}

void DraggableUIElement::ResetParentToPrevious() {
    if (!previousParent) return; // its container is gone
    Host().SetParent(previousParent.Get(),
                     reparentWithWorldPositionStays ? Keep::WorldPlacement : Keep::LocalPlacement);
    // Overrides whatever position SetParent has kept, so the choice of placement matters for
    // rotation and scale only. The sibling index comes last, because it counts among the children
    // of the restored parent.
    Host().SetLocalPosition(previousParentLocalPosition);
    Host().SetSiblingIndex(previousSiblingIndex);
}

void DragDropTargetUI::Describe(TypeBuilder<DragDropTargetUI>& type) {
    using Self_ = DragDropTargetUI;
    type.AtMostOnePerObject()
        .Field("eventLayerId", &Self_::eventLayerId)
        .Field("resetDroppedElementScale", &Self_::resetDroppedElementScale)
        .Field("parentWithWorldPositionStays", &Self_::parentWithWorldPositionStays)
        .Field("allowedDropCount", &Self_::allowedDropCount)
        .Field("devDebug", &Self_::devDebug)
        .Field("containedElementsMax", &Self_::containedElementsMax)
        .Field("containedElementsCount", &Self_::containedElementsCount);
}

// Spaces around an id would make equal layers differ in Validate.
void DragDropTargetUI::Created() { eventLayerId = Trim(eventLayerId); }

void DragDropTargetUI::HandleOnDropInternal(PointerData& data) {
    bool isTaken = HandleOnDrop(data);
    // Set before the success event, so its listeners see the data as used, and so does the element
    // when its drag ends.
    if (isTaken) data.isUsed = true;
    (isTaken ? DragDropEvents().OnDropSuccess() : DragDropEvents().OnDropFail()).Invoke(&data);
}

bool DragDropTargetUI::HandleOnDrop(PointerData& data) {
    // A full target refuses before anything is counted. A maximum of 0 or less means no limit;
    // with a maximum of 2, a count of 2 refuses and a count of 1 goes on.
    if (containedElementsMax >= 1 && containedElementsCount >= containedElementsMax) return false;
    auto element = data.dragged ? data.dragged->GetComponent<DraggableUIElement>() : nullptr;
    // What was lifted from here is refused as well, and counts again when it is back.
    if (!element || !element->IsPreviousParent(&Host())) AddElement();
    // Spent before Validate, so a drop that fails there is not given back: a count of 3 becomes 2
    // either way.
    if (!TryDecrementAllowedDropCount()) return false;
    if (devDebug)
        Console::Log(Host().ToText() + ": HandleOnDrop(" + (data.dragged ? data.dragged->ToText() : "") +
                         ") EventData: " + data.ToText(),
                     this);
    if (!Validate(element)) return false;
    ChildToSelf(element->Host());
    return true;
}

// A count of 1 becomes 0 and allows this drop; the next one finds 0 and is refused with a warning.
// A negative count is never lowered.
bool DragDropTargetUI::TryDecrementAllowedDropCount() {
    if (allowedDropCount == 0) {
        Console::Warning(Host().ToText() + ": Allowed drop count exceeded!", this);
        return false;
    }
    if (allowedDropCount > 0) allowedDropCount--;
    return true;
}

bool DragDropTargetUI::Validate(const Ref<DraggableUIElement>& element) const {
    auto* self = &SharedPart();
    if (!element) {
        Console::Warning("Dropped object has no component deriving from DraggableUIElement", self);
        return false;
    }
    // An element let go over its own container is refused here, so it takes the way of a cancelled
    // drag and gets back its exact position and sibling index.
    if (element->IsPreviousParent(&Host())) {
        Console::Warning(WrapWithTagParam("Draggable Element originated from this control.", "color", "orange"), self);
        return false;
    }
    // A target without a layer takes elements of any layer; otherwise upper and lower case make no
    // difference.
    if (eventLayerId.empty() || EqualsIgnoringCase(eventLayerId, element->EventLayerId())) return true;
    if (devDebug) Console::Log("EventLayerId's do not match: " + eventLayerId + " != " + element->EventLayerId(), self);
    return false;
}

void DragDropTargetUI::ChildToSelf(SceneObject& element) {
    // Read before SetParent, which may change the local scale to keep the size in the world.
    // Afterwards the element has either scale 1 or the local scale it came with.
    Vector3 scale = element.LocalScale();
    element.SetParent(&Host(), parentWithWorldPositionStays ? Keep::WorldPlacement : Keep::LocalPlacement);
    element.SetLocalScale(resetDroppedElementScale ? Vector3{1, 1, 1} : scale);
}

void DragDropTargetUI::HandleOnDragEnterInternal(PointerData& data) {
    if (devDebug)
        Console::Log(WrapWithTagParam(Host().Name() + ".HandleOnDragEnterInternal()", "color", "green") +
                         " EventData: " + data.ToText(),
                     this);
}

void DragDropTargetUI::HandleOnDragExitInternal(PointerData& data) {
    if (devDebug)
        Console::Log(WrapWithTagParam(Host().Name() + ".HandleOnDragExitInternal()", "color", "red") +
                         " EventData: " + data.ToText(),
                     this);
}

}
