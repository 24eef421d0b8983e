#pragma once

#include "engine/scene/Component.h"
#include "world/pointer/PointerEvents.h"

namespace merivo {

/// Lets others hear of drags that begin on its object.
class DragEventExposer : public Component, public IBeginDrag, public IDrag, public IEndDrag {
    TYPE(DragEventExposer, Component)
    static void Describe(TypeBuilder<DragEventExposer>& type);

public:
    PointerDragEvents& DragEvents() { return dragEvents; }

    void OnBeginDrag(PointerData& data) final;
    void OnDrag(PointerData& data) final;
    void OnEndDrag(PointerData& data) final;

protected:
    // Before the events.
    virtual void HandleOnBeginDrag(PointerData&) {}
    virtual void HandleOnDrag(PointerData&) {}
    virtual void HandleOnEndDrag(PointerData&) {}
    void Destroyed() override { dragEvents.RemoveAllListeners(); }

private:
    PointerDragEvents dragEvents;
};

/// Lets others hear of what is dragged over its object and dropped there.
class DropEventExposer : public Component, public IDrop, public IPointerEnter, public IPointerExit {
    TYPE(DropEventExposer, Component)
    static void Describe(TypeBuilder<DropEventExposer>& type);

public:
    DropEvents& DragDropEvents() { return dropEvents; }

    void OnDrop(PointerData& data) final;
    void OnPointerEnter(PointerData& data) final;
    void OnPointerExit(PointerData& data) final;

protected:
    // After the events.
    virtual void HandleOnDragEnterInternal(PointerData&) {}
    virtual void HandleOnDragExitInternal(PointerData&) {}
    virtual void HandleOnDropInternal(PointerData&) {}

private:
    DropEvents dropEvents;
};

/// Tells drags that somebody took from those that nobody did.
class DragEventFilterEvent final : public Component {
    TYPE(DragEventFilterEvent, Component)
    static void Describe(TypeBuilder<DragEventFilterEvent>& type);

public:
    struct DragEventFilter {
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
    static const Ref<SceneObject>& GetDragObject(const PointerData& data) { return data.dragged; }
};

}
