#pragma once

#include "engine/solid/SunMap.h"

namespace merivo {

/// How much of the light from everywhere arrives: little in corners, and where things touch or stand close together.
class OpenSky {
public:
    void Build(const Obstacles& obstacles);
    /// From 0 to 1, for a point of a surface.
    float At(Vector3 point, Vector3 normal) const;
    /// The same for a floor, which also has a narrow shade round whatever stands on it.
    float OnGround(Vector3 point) const;

private:
    bool IsNear(Vector3 point) const;

    struct Sun {
        Vector3 towards;
        SunMap map;
    };
    std::vector<Sun> suns;
    SunMap low; ///< what stands on the floor, from above
    Bounds bounds;
};

}
