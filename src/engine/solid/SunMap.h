#pragma once

#include <memory>
#include <vector>

#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

namespace merivo {

/// Triangles that stop the light. They share their points.
struct Obstacles {
    std::vector<float> x, y, z;
    std::vector<uint32_t> corners; ///< three for each triangle
};

/// What lies first on the way of the sun's light, and so what is in the shade behind it. It is worked out on the
/// processor, where everything else asks for it.
class SunMap {
public:
    /// Where the obstacles are on the map, in pixels and steps of depth.
    struct Places {
        std::vector<float> x, y, z;
    };
    /// Then each of its rows has to be filled, in any order and on any thread.
    Places Aim(Vector3 towardsSun, const Obstacles& obstacles);
    int CountRows() const { return size; }
    void Fill(int firstRow, int endRow, const Places& places, const Obstacles& obstacles);
    /// All that at once, for a map with so many pixels a side.
    void Build(Vector3 towardsSun, const Obstacles& obstacles, int pixels);
    /// Everything is in the sun.
    void Clear() { depths.reset(); }

    /// From 0 to 1. Points of a surface should be asked for a little above it.
    float At(Vector3 point) const;
    /// The same with a soft edge, for what stays.
    float SoftAt(Vector3 point) const;
    /// The same where what is in the way stops less light the further away it is, and none from `reach` on.
    float FadingAt(Vector3 point, float reach) const;

private:
    template <class Light>
    float Mean(Vector3 point, const Light& light) const;
    Vector3 OnMap(Vector3 point) const {
        return {Dot(point, right) + shift.x, Dot(point, up) + shift.y, Dot(point, away) + shift.z};
    }

    int size = 2048;
    Vector3 right, up; ///< with so many pixels to a unit
    Vector3 away;      ///< with so many steps of depth to a unit
    Vector3 shift;
    float steps = 0; ///< of depth, to a unit
    std::unique_ptr<uint16_t[]> depths;
};

}
