#pragma once

#include <array>

#include "engine/math/Color.h"
#include "engine/solid/Material.h"

namespace merivo {

/// Colours as light adds up, in place of how screens show them.
Vector3 ToLinear(Color color);

class SolidStage;

/// All light of a moment.
struct Illumination {
    struct Lamp {
        Vector3 towards; ///< of length 1
        Vector3 color;
        bool operator==(const Lamp&) const = default;
    };
    /// The first one casts shadows. Further ones than these are left out.
    std::array<Lamp, 4> lamps;
    int lampCount = 0;
    Vector3 sky, ground;

    /// On a stage; without one, everywhere else.
    static Illumination Present(const SolidStage* stage);
    bool operator==(const Illumination&) const = default;
};

/// A surface as light meets it.
struct Matter {
    explicit Matter(const Material* material);
    Vector3 color{1, 1, 1}, glow;
    float softness = 0.22f, gloss = 0.1f;
    bool isLit = true;
};

/// Many points, each coordinate in a list of its own, as processors like them.
struct PointLists {
    std::vector<float> x, y, z;
    std::vector<float> nx, ny, nz; ///< normals of any length
    std::vector<float> sun;        ///< how much of the first lamp's light arrives, from 0 to 1
    std::vector<float> sky;        ///< the same of the light from everywhere; empty when all of it does
    void Resize(size_t count);
};

struct ColorLists {
    std::vector<float> red, green, blue; ///< linear
};

/// What a light shows of the points from `first` on. Without an eye only that which looks alike from everywhere.
void Shade(const Illumination& light, const Matter& matter, const ColorLists& colors, const PointLists& points,
           size_t first, size_t count, const Vector3* eye, Color32* result);

}
