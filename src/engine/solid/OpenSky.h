#pragma once

#include "engine/solid/SunMap.h"

namespace merivo {

/// How much of the light from everywhere arrives: little in corners, and where things touch or stand close together.
class OpenSky {
public:
    /// Then each of its pieces has to be built, in any order and on any thread.
    void Begin(Obstacles obstacles);
    size_t CountPieces() const { return suns.empty() ? 0 : suns.size() + 1; }
    void Build(size_t piece);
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
    Obstacles obstacles, lowOnes;
};

}
