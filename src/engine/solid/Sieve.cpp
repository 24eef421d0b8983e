#include "engine/solid/Sieve.h"

#include "engine/math/Wide.h"

namespace merivo {

Sieve::Sieve(const Matrix& projection, Vector2 pixels, int samples) : projection(projection) {
    // Four samples lie in four columns and four rows of a pixel, each in the middle of a quarter.
    countsPixels = samples <= 4;
    half = pixels * (samples > 1 ? 2.0f : 0.5f);
    auto& m = projection.m;
    auto row = [&](int i) { return Plane{{m[0][i], m[1][i], m[2][i]}, m[3][i]}; };
    auto joined = [](Plane w, Plane other, float sign) {
        Plane plane{w.normal + other.normal * sign, w.offset + other.offset * sign};
        float length = std::max(plane.normal.Length(), 1e-9f);
        return Plane{plane.normal / length, plane.offset / length};
    };
    planes = {joined(row(3), row(0), 1), joined(row(3), row(0), -1), joined(row(3), row(1), 1),
              joined(row(3), row(1), -1), joined(row(3), row(2), 1)};
}

bool Sieve::Sees(Vector3 center, float radius) const {
    return std::ranges::all_of(planes, [&](auto& plane) { return plane.DistanceTo(center) > -radius; });
}

namespace {

/// Where the points are in the picture; kept for the next call on the same thread.
struct SeenPoints {
    std::vector<float> x, y, w;   ///< before the division that makes far things small
    std::vector<float> right, up; ///< in pixels, or in samples
    std::vector<uint8_t> outside; ///< a bit for each side of the view beyond which it lies

    void Resize(size_t count) {
        if (count <= x.size()) return;
        for (auto* list : {&x, &y, &w, &right, &up}) list->resize(count);
        outside.resize(count);
    }
};

/// The lists are apart: only when the compiler knows that, it does several points at once.
WIDE void Project(const Matrix& projection, Vector2 half, const Sieve::Points& points, float* __restrict x,
                  float* __restrict y, float* __restrict w, float* __restrict right, float* __restrict up,
                  uint8_t* __restrict outside) {
    const Matrix m = projection;
    const float *px = points.x, *py = points.y, *pz = points.z;
    const size_t count = points.count;
    for (size_t i = 0; i < count; i++) {
        float cx = m.m[0][0] * px[i] + m.m[1][0] * py[i] + m.m[2][0] * pz[i] + m.m[3][0];
        float cy = m.m[0][1] * px[i] + m.m[1][1] * py[i] + m.m[2][1] * pz[i] + m.m[3][1];
        float cz = m.m[0][2] * px[i] + m.m[1][2] * py[i] + m.m[2][2] * pz[i] + m.m[3][2];
        float cw = m.m[0][3] * px[i] + m.m[1][3] * py[i] + m.m[2][3] * pz[i] + m.m[3][3];
        outside[i] = static_cast<uint8_t>((cx < -cw) | (cx > cw) << 1 | (cy < -cw) << 2 | (cy > cw) << 3 |
                                          (cz < -cw) << 4 | (cz > cw) << 5);
        x[i] = cx, y[i] = cy, w[i] = cw;
        right[i] = cx / cw * half.x + half.x;
        up[i] = cy / cw * half.y + half.y;
    }
}

}

void Sieve::Sift(const Points& points, std::span<const uint32_t> indices, uint32_t base, uint32_t shift,
                 bool isMirrored, std::vector<uint32_t>& found) const {
    thread_local SeenPoints seen;
    seen.Resize(points.count);
    Project(projection, half, points, seen.x.data(), seen.y.data(), seen.w.data(), seen.right.data(), seen.up.data(),
            seen.outside.data());
    const float *x = seen.x.data(), *y = seen.y.data(), *w = seen.w.data();
    const float *right = seen.right.data(), *up = seen.up.data();
    const uint8_t* outside = seen.outside.data();
    // Those that are seen run clockwise.
    float side = isMirrored ? -1 : 1;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        uint32_t a = indices[i] - base, b = indices[i + 1] - base, c = indices[i + 2] - base;
        if (outside[a] & outside[b] & outside[c]) continue;
        if (outside[a] | outside[b] | outside[c]) {
            // It may reach behind the camera, where places in the picture mean nothing.
            float turn = x[a] * (y[b] * w[c] - y[c] * w[b]) - y[a] * (x[b] * w[c] - x[c] * w[b]) +
                         w[a] * (x[b] * y[c] - x[c] * y[b]);
            if (!(turn * side < 0)) continue;
        } else {
            float turn = (right[b] - right[a]) * (up[c] - up[a]) - (right[c] - right[a]) * (up[b] - up[a]);
            if (!(turn * side < 0)) continue;
            float left = std::min({right[a], right[b], right[c]}), end = std::max({right[a], right[b], right[c]});
            float low = std::min({up[a], up[b], up[c]}), high = std::max({up[a], up[b], up[c]});
            if (countsPixels && (std::floor(left - 0.51f) == std::floor(end - 0.49f) ||
                                 std::floor(low - 0.51f) == std::floor(high - 0.49f)))
                continue;
        }
        for (size_t k = 0; k < 3; k++) found.push_back(indices[i + k] + shift);
    }
}

}
