#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// An upright box that agents walk around, for what comes and goes: a closed door, a spill on the floor. It takes
/// effect at once, and follows its object. One that lets staff pass keeps only guests out, such as the place behind a
/// counter.
class NavObstacle final : public Component {
    TYPE(NavObstacle, Component)
    static void Describe(TypeBuilder<NavObstacle>& type);

public:
    Vector3 Center() const { return center; }
    Vector3 Size() const { return size; }
    bool LetsStaffPass() const { return letsStaffPass; }
    void SetBox(Vector3 newCenter, Vector3 newSize) { center = newCenter, size = newSize; }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    Vector3 center, size{1, 1, 1};
    bool letsStaffPass = false;
};

}
