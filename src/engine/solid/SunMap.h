#pragma once

#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

namespace merivo {

/// What lies first on the way of the sun's light, and so what is in the shade behind it. It is worked out on the
/// processor, where everything else asks for it.
class SunMap {
public:
    /// Triangles that stop the light, three corners each.
    void Build(Vector3 towardsSun, const std::vector<Vector3>& corners);
    /// The same on the caller's thread alone, for a map with so many pixels a side.
    void BuildAlone(Vector3 towardsSun, const std::vector<Vector3>& corners, int pixels);
    /// Everything is in the sun.
    void Clear() { depths.clear(); }

    /// From 0 to 1. Points of a surface should be asked for a little above it.
    float At(Vector3 point) const;
    /// The same with a soft edge, for what stays.
    float SoftAt(Vector3 point) const;
    /// The same where what is in the way stops less light the further away it is, and none from `reach` on.
    float FadingAt(Vector3 point, float reach) const;

private:
    void Aim(Vector3 towardsSun, const std::vector<Vector3>& corners);
    template <class Light>
    float Mean(Vector3 point, const Light& light) const;
    Vector3 OnMap(Vector3 point) const {
        return {Dot(point, right) + shift.x, Dot(point, up) + shift.y, Dot(point, away) + shift.z};
    }
    void Fill(const Vector3* corners, int firstRow, int lastRow);

    int size = 2048;
    Vector3 right, up; ///< with so many pixels to a unit
    Vector3 away;      ///< with so many steps of depth to a unit
    Vector3 shift;
    float steps = 0; ///< of depth, to a unit
    std::vector<uint16_t> depths;
};

}
