#pragma once

#include "engine/input/PointerData.h"

// What components implement to hear of pointers and of the selection. An event goes to the nearest object at or above
// the one that was hit which has an enabled handler for it, and to all such handlers there.

namespace merivo {

class IPointerEnter {
    INTERFACE(IPointerEnter)
    /// Objects are entered together with those above them, and stay so while the pointer is over something below them.
    virtual void OnPointerEnter(PointerData& data) = 0;
};
class IPointerExit {
    INTERFACE(IPointerExit)
    virtual void OnPointerExit(PointerData& data) = 0;
};
class IPointerDown {
    INTERFACE(IPointerDown)
    virtual void OnPointerDown(PointerData& data) = 0;
};
class IPointerUp {
    INTERFACE(IPointerUp)
    /// For each down, wherever the pointer is by then.
    virtual void OnPointerUp(PointerData& data) = 0;
};
class IPointerClick {
    INTERFACE(IPointerClick)
    /// Pressed and released over the same object, with no drag between. Comes after the up.
    virtual void OnPointerClick(PointerData& data) = 0;
};

class IPotentialDrag {
    INTERFACE(IPotentialDrag)
    /// With the press.
    virtual void OnPotentialDrag(PointerData& data) = 0;
};
class IBeginDrag {
    INTERFACE(IBeginDrag)
    virtual void OnBeginDrag(PointerData& data) = 0;
};
class IDrag {
    INTERFACE(IDrag)
    virtual void OnDrag(PointerData& data) = 0;
    /// Asked when a drag is about to begin. Who has no use for it, because of its direction for example, leaves it to
    /// the next handler above. When nobody wants it, the press remains a press, but a swipe clicks nothing.
    virtual bool WantsDrag(const PointerData& data) const {
        (void)data;
        return true;
    }
};
class IEndDrag {
    INTERFACE(IEndDrag)
    virtual void OnEndDrag(PointerData& data) = 0;
};
class IDrop {
    INTERFACE(IDrop)
    /// Something was dragged here and released.
    virtual void OnDrop(PointerData& data) = 0;
};

class IScroll {
    INTERFACE(IScroll)
    virtual void OnScroll(PointerData& data) = 0;
};

class ISubmit {
    INTERFACE(ISubmit)
    /// Return was pressed while the object was selected.
    virtual void OnSubmit() = 0;
};
class ISelect {
    INTERFACE(ISelect)
    virtual void OnSelect() = 0;
};
class IDeselect {
    INTERFACE(IDeselect)
    virtual void OnDeselect() = 0;
};

}
