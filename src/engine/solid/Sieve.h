#pragma once

#include <array>

#include "engine/math/Matrix.h"
#include "engine/math/Ray.h"

namespace merivo {

/// Keeps the triangles that can be seen: they face the camera, lie in the picture and cover the middle of a pixel. The
/// driver takes triangles on one thread only, so it pays to give it few.
class Sieve {
public:
    /// `samples` of each pixel are drawn.
    Sieve(const Matrix& projection, Vector2 pixels, int samples);

    bool Sees(Vector3 center, float radius) const;

    struct Points {
        const float *x, *y, *z;
        size_t count;
    };
    /// Adds those of `indices` that show to `found`, each index with `shift` added. Indices count from `base`.
    void Sift(const Points& points, std::span<const uint32_t> indices, uint32_t base, uint32_t shift, bool isMirrored,
              std::vector<uint32_t>& found) const;

private:
    Matrix projection;
    Vector2 half;
    bool countsPixels;
    std::array<Plane, 5> planes;
};

}
