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
    virtual IPointerEvent& PointerClicked() = 0;
};
class IPointerDownEventProvider {
    INTERFACE(IPointerDownEventProvider)
    virtual IPointerEvent& PointerWentDown() = 0;
};
class IPointerUpEventProvider {
    INTERFACE(IPointerUpEventProvider)
    virtual IPointerEvent& PointerWentUp() = 0;
};
class IPointerEnterEventProvider {
    INTERFACE(IPointerEnterEventProvider)
    virtual IPointerEvent& PointerEntered() = 0;
};
class IPointerExitEventProvider {
    INTERFACE(IPointerExitEventProvider)
    virtual IPointerEvent& PointerExited() = 0;
};
class IPointerEnterExitEventProvider : public IPointerEnterEventProvider, public IPointerExitEventProvider {
    INTERFACE(IPointerEnterExitEventProvider)
};

/// The events of a drag, as scenes store listeners of them.
struct PointerDragEvents {
    PointerEvent onBeginDrag, onDrag, onEndDrag, onCancelDrag;
    static void Describe(TypeBuilder<PointerDragEvents>& type);
    void RemoveAllListeners();
};

struct DropEvents {
    PointerEvent onDragEnter, onDragExit, onDrop, onDropSuccess, onDropFail;
    static void Describe(TypeBuilder<DropEvents>& type);
};

}
