#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// A direction of the screen, and the index of a vector's part along it.
class Axis {
public:
    enum Index { Horizontal, Vertical };
    constexpr Axis(Index index) : index(index) {}
    constexpr operator int() const { return index; }

private:
    Index index;
};

/// Tells layouts how large its rectangle should be. A negative size says nothing, and leaves the answer to the other
/// components of the object.
class ILayoutElement {
    INTERFACE(ILayoutElement)
public:
    /// Once for each axis before its sizes are asked for, when something about them may have changed. By the time of
    /// the vertical one the width is known.
    virtual void CalculateSize(Axis) {}

    virtual float PreferredSize(Axis axis) const = 0;
    /// How far it gives way where room is short; not at all unless it says so.
    virtual float MinSize(Axis) const { return -1; }
    /// The share in the room that is left over; 0 for none.
    virtual float FlexibleSize(Axis) const { return -1; }
    /// Whether its sizes depend on that of the parent, so that it is asked again when this has changed.
    virtual bool FollowsParent() const { return false; }
    /// Of several on an object, the highest that has an answer counts, and among equals the largest size.
    virtual int LayoutPriority() const { return 0; }
};

}
