#pragma once

#include "engine/events/Event.h"
#include "engine/input/PointerHandlers.h"

namespace merivo {

/// An event of a pointer; the data is none when the pointer rests and something else has changed.
using IPointerEvent = IEngineEvent<Ref<PointerData>>;
using PointerEvent = Event<Ref<PointerData>>;

// Who has pointer events of its own, which may be fewer than those of the engine.

class IPointerClickEventProvider {
    INTERFACE(IPointerClickEventProvider)
    virtual IPointerEvent& OnPointerClick() = 0;
};
class IPointerDownEventProvider {
    INTERFACE(IPointerDownEventProvider)
    virtual IPointerEvent& OnPointerDown() = 0;
};
class IPointerUpEventProvider {
    INTERFACE(IPointerUpEventProvider)
    virtual IPointerEvent& OnPointerUp() = 0;
};
class IPointerEnterEventProvider {
    INTERFACE(IPointerEnterEventProvider)
    virtual IPointerEvent& OnPointerEnter() = 0;
};
class IPointerExitEventProvider {
    INTERFACE(IPointerExitEventProvider)
    virtual IPointerEvent& OnPointerExit() = 0;
};
class IPointerEnterExitEventProvider : public IPointerEnterEventProvider, public IPointerExitEventProvider {
    INTERFACE(IPointerEnterExitEventProvider)
};

/// The events of a drag, as scenes store listeners of them.
class PointerDragEvents {
public:
    static void Describe(TypeBuilder<PointerDragEvents>& type);
    virtual ~PointerDragEvents() = default;

    PointerEvent& OnBeginDrag() { return onBeginDrag; }
    PointerEvent& OnDrag() { return onDrag; }
    PointerEvent& OnEndDrag() { return onEndDrag; }
    void RemoveAllListeners();

protected:
    virtual void RemoveAllListenersInternal() {}

private:
    PointerEvent onBeginDrag, onDrag, onEndDrag;
};

/// Those of a drag that may come to nothing.
class PointerDragEventsCancel final : public PointerDragEvents {
public:
    static void Describe(TypeBuilder<PointerDragEventsCancel>& type);
    PointerEvent& OnCancelDrag() { return onCancelDrag; }

protected:
    void RemoveAllListenersInternal() override { onCancelDrag.RemoveAllListeners(); }

private:
    PointerEvent onCancelDrag;
};

/// The events of what is dragged over something and dropped there.
class DropEvents {
public:
    static void Describe(TypeBuilder<DropEvents>& type);
    PointerEvent& OnDragEnter() { return onDragEnter; }
    PointerEvent& OnDragExit() { return onDragExit; }
    PointerEvent& OnDrop() { return onDrop; }

private:
    PointerEvent onDragEnter, onDragExit, onDrop;
};

/// Those of a target that takes some things and refuses others.
class DropEventsValidated final : public DropEvents {
public:
    static void Describe(TypeBuilder<DropEventsValidated>& type);
    PointerEvent& OnDropSuccess() { return onDropSuccess; }
    PointerEvent& OnDropFail() { return onDropFail; }

private:
    PointerEvent onDropSuccess, onDropFail;
};

}
