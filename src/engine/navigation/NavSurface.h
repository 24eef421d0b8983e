#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// An area to walk on, with its corners in their order; none of them points inwards.
struct NavFloor {
    std::vector<Vector3> corners;
    static void Describe(TypeBuilder<NavFloor>& type);
};

/// Where agents can walk. It is found out from the colliders below the object that stand still: on top of them, and
/// around them. Floors can also be drawn by hand.
class NavSurface final : public Component {
    TYPE(NavSurface, Component)
    static void Describe(TypeBuilder<NavSurface>& type);

public:
    /// After colliders have changed that should stand still.
    void Rebuild();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    friend class NavGround;

    std::vector<NavFloor> floors;
    float agentRadius = 0.3f, agentHeight = 1.8f, stepHeight = 0.3f, steepest = 45;
    float cellSize = 0.1f; ///< how exact edges are
};

}
