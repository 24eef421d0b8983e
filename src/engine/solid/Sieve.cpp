#include "engine/solid/Sieve.h"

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

void Sieve::Sift(const Points& points, std::span<const uint32_t> indices, uint32_t base, uint32_t shift,
                 bool isMirrored, std::vector<uint32_t>& found) const {
    struct Seen {
        float x, y, w;
        float right, up; ///< in pixels, or in samples
    };
    // Kept for the next call on this thread.
    thread_local std::vector<Seen> seen;
    thread_local std::vector<uint8_t> outside;
    seen.resize(std::max(seen.size(), points.count));
    outside.resize(std::max(outside.size(), points.count));
    const auto& m = projection.m;
    for (size_t i = 0; i < points.count; i++) {
        float px = points.x[i], py = points.y[i], pz = points.z[i];
        float x = m[0][0] * px + m[1][0] * py + m[2][0] * pz + m[3][0];
        float y = m[0][1] * px + m[1][1] * py + m[2][1] * pz + m[3][1];
        float z = m[0][2] * px + m[1][2] * py + m[2][2] * pz + m[3][2];
        float w = m[0][3] * px + m[1][3] * py + m[2][3] * pz + m[3][3];
        outside[i] =
            static_cast<uint8_t>((x < -w) | (x > w) << 1 | (y < -w) << 2 | (y > w) << 3 | (z < -w) << 4 | (z > w) << 5);
        float scale = 1 / w;
        seen[i] = {x, y, w, x * scale * half.x + half.x, y * scale * half.y + half.y};
    }
    // Those that are seen run clockwise.
    float side = isMirrored ? -1 : 1;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        uint32_t a = indices[i] - base, b = indices[i + 1] - base, c = indices[i + 2] - base;
        if (outside[a] & outside[b] & outside[c]) continue;
        Seen p = seen[a], q = seen[b], r = seen[c];
        if (outside[a] | outside[b] | outside[c]) {
            // It may reach behind the camera, where places in the picture mean nothing.
            float turn = p.x * (q.y * r.w - r.y * q.w) - p.y * (q.x * r.w - r.x * q.w) + p.w * (q.x * r.y - r.x * q.y);
            if (!(turn * side < 0)) continue;
        } else {
            float turn = (q.right - p.right) * (r.up - p.up) - (r.right - p.right) * (q.up - p.up);
            if (!(turn * side < 0)) continue;
            float left = std::min({p.right, q.right, r.right}), right = std::max({p.right, q.right, r.right});
            float low = std::min({p.up, q.up, r.up}), high = std::max({p.up, q.up, r.up});
            if (countsPixels && (std::floor(left - 0.51f) == std::floor(right - 0.49f) ||
                                 std::floor(low - 0.51f) == std::floor(high - 0.49f)))
                continue;
        }
        for (size_t k = 0; k < 3; k++) found.push_back(indices[i + k] + shift);
    }
}

}
