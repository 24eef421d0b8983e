/*
 * Turns the pointer callbacks of a scene object into events that others can subscribe to. The two
 * templates own the event set and fix the order of work: a drag runs the subclass hook first and
 * then tells the listeners, while a drop, or a drag that enters or leaves, tells the listeners
 * first. The same PointerData travels through hook and event, so a mark such as isUsed that one of
 * them sets is seen by the next. A separate filter component sorts data by that mark.
 */
#pragma once

#include "engine/scene/Component.h"
#include "world/pointer/PointerEvents.h"

namespace merivo {

/// Lets others hear of drags that begin on its object, by the events of class `Events`.
template <class Events>
class DragEventExposerBase : public Component, public IBeginDrag, public IDrag, public IEndDrag {
    TYPE(DragEventExposerBase, Component)
public:
    static void Describe(TypeBuilder<DragEventExposerBase>& type) {
        type.Field("dragEvents", &DragEventExposerBase::dragEvents);
    }

    Events& DragEvents() { return dragEvents; }
    IPointerEvent& OnBeginDrag() { return dragEvents.OnBeginDrag(); }
    IPointerEvent& OnDrag() { return dragEvents.OnDrag(); }
    IPointerEvent& OnEndDrag() { return dragEvents.OnEndDrag(); }

    // The three callbacks are final, so a subclass can change what happens but not the order.
    // Listeners find the object in the state that the hook left it in.
    void OnBeginDrag(PointerData& data) final {
        HandleOnBeginDrag(data);
        dragEvents.OnBeginDrag().Invoke(&data);
    }
    void OnDrag(PointerData& data) final {
        HandleOnDrag(data);
        dragEvents.OnDrag().Invoke(&data);
    }
    void OnEndDrag(PointerData& data) final {
        HandleOnEndDrag(data);
        dragEvents.OnEndDrag().Invoke(&data);
    }

protected:
    // Before the events.
    virtual void HandleOnBeginDrag(PointerData&) {}
    virtual void HandleOnDrag(PointerData&) {}
    virtual void HandleOnEndDrag(PointerData&) {}
    // A subclass that overrides this has to call it as well, or the listeners stay attached.
    void Destroyed() override { dragEvents.RemoveAllListeners(); }

private:
    Events dragEvents;
};

class DragEventExposer final : public DragEventExposerBase<PointerDragEvents> {
    TYPE(DragEventExposer, DragEventExposerBase<PointerDragEvents>)
};

/// Lets others hear of what is dragged over its object and dropped there, by the events of class `Events`.
template <class Events>
class DropEventExposerBase : public Component, public IDrop, public IPointerEnter, public IPointerExit {
    TYPE(DropEventExposerBase, Component)
public:
    static void Describe(TypeBuilder<DropEventExposerBase>& type) {
        type.Field("dropEvents", &DropEventExposerBase::dropEvents);
    }

    Events& DragDropEvents() { return dropEvents; }
    IPointerEvent& OnDrop() { return dropEvents.OnDrop(); }
    IPointerEvent& OnDragEnter() { return dropEvents.OnDragEnter(); }
    IPointerEvent& OnDragExit() { return dropEvents.OnDragExit(); }

    void OnDrop(PointerData& data) final {
        // Data that carries no drag is dropped here and in the two callbacks below, so neither
        // listeners nor hooks have to check for it.
        if (!data.isDragging) return;
        dropEvents.OnDrop().Invoke(&data);
        HandleOnDropInternal(data);
    }
    void OnPointerEnter(PointerData& data) final {
        if (!data.isDragging) return;
        dropEvents.OnDragEnter().Invoke(&data);
        HandleOnDragEnterInternal(data);
    }
    void OnPointerExit(PointerData& data) final {
        if (!data.isDragging) return;
        dropEvents.OnDragExit().Invoke(&data);
        HandleOnDragExitInternal(data);
    }

protected:
    // After the events.
    virtual void HandleOnDragEnterInternal(PointerData& data) = 0;
    virtual void HandleOnDragExitInternal(PointerData& data) = 0;
    virtual void HandleOnDropInternal(PointerData& data) = 0;

private:
    Events dropEvents;
};

// The base leaves its hooks pure. Empty ones make this class usable where the events alone are
// enough.
class DropEventExposer final : public DropEventExposerBase<DropEvents> {
    TYPE(DropEventExposer, DropEventExposerBase<DropEvents>)
protected:
    void HandleOnDragEnterInternal(PointerData&) override {}
    void HandleOnDragExitInternal(PointerData&) override {}
    void HandleOnDropInternal(PointerData&) override {}
};

/// Tells drags that somebody took from those that nobody did.
class DragEventFilterEvent final : public Component {
    TYPE(DragEventFilterEvent, Component)
    static void Describe(TypeBuilder<DragEventFilterEvent>& type);

public:
    struct DragEventFilter {
        // While this is false the filter is off, and used data passes like any other.
        bool isEventUsed = false;
        static void Describe(TypeBuilder<DragEventFilter>& type);
    };
    void FilterEvent(Ref<PointerData> data);

private:
    DragEventFilter eventFilter;
    Event<> onFiltered, onPassed;
};

class EventDataExtensions {
public:
    // The reference points into data, so it must not outlive it; copy the Ref to keep it.
    static const Ref<SceneObject>& GetDragObject(const PointerData& data) { return data.dragged; }
};

}
