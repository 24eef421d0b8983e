#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Ray.h"

namespace merivo {

/// Triangles on their way to the graphics card. There each pixel is either inside of one or not, so that slanted edges
/// would show steps; here they get a seam that fades over the width of a pixel.
struct Triangles {
    struct Corner {
        Vector3 position;
        Vector3 uv; ///< the third part is the layer of the texture
        Color32 color;
        bool operator==(const Corner&) const = default;
    };
    std::vector<Corner> corners;
    std::vector<uint32_t> indices;

    void Clear() {
        corners.clear();
        indices.clear();
    }
    /// For places in pixels.
    void SoftenEdges();
    /// Cuts away what lies behind the planes. Where places are in pixels, slanted cuts are soft.
    void Cut(std::span<const Plane> planes, bool isInPixels);

    static bool IsUpright(const Plane& plane) {
        return std::abs(plane.normal.x) < 1e-3f || std::abs(plane.normal.y) < 1e-3f;
    }

private:
    void CutFrom(size_t first, std::span<const Plane> planes, bool isInPixels, std::vector<Corner>& polygon);
};

}
