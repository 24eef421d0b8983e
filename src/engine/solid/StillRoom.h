#pragma once

#include "engine/solid/Solid.h"

namespace merivo {

/// A point as the graphics card takes it: with its final colour, but for the pale edge that surfaces get when they are
/// seen from the side.
struct DrawnPoint {
    Vector3 at;
    Color32 color;
    int8_t normal[3] = {};
    int8_t edge = 0; ///< how much of that edge is still missing, up to 127
    Vector2 uv;
};

/// All that stands still, with its light computed once: colours in the points, and the edges of the sun's shadows on
/// large flat sides in a picture. So a frame has nothing to do but to copy colours.
class StillRoom {
public:
    /// Computes one from solids that all have details, and that stay as they are until the end.
    class Builder;
    static std::shared_ptr<Builder> Begin(const std::vector<Solid*>& solids, const Illumination& light);
    /// A piece of the work, which begins nothing more after so long. True when it was the last, and this is the new
    /// room.
    bool TakeFrom(Builder& builder, double seconds);

    /// Triangles near each other, with points of their own.
    struct Cluster {
        const Solid* solid;
        const PartLook* look; ///< none for what has only colours, or the light picture
        bool isMapped;
        uint32_t firstPoint, pointCount, firstIndex, indexCount;
        Vector3 center;
        float radius;
    };
    const std::vector<Cluster>& Clusters() const { return clusters; }
    const std::vector<DrawnPoint>& Points() const { return points; }
    /// The places of the same points, as the processor likes them.
    const PointLists& Places() const { return places; }
    const std::vector<uint32_t>& Indices() const { return indices; }
    const SunMap& Sun() const { return sun; }

    /// What the light leaves of a point's colour; alpha tells how much sun arrives. For the graphics card, which alone
    /// has it then.
    std::vector<Color32> TakeLightMap() { return std::move(lightMap); }
    static constexpr int MapSide = 2048;
    int MapHeight() const { return mapHeight; }

    /// A level side on which the shadows of people and moved things fall.
    struct Floor {
        float height = 0;
        Vector3 shade; ///< what the sun's absence leaves of its colour
        // From x and z of the world to the light picture, which goes from 0 to 1: the place for 0, and what a unit
        // adds.
        Vector2 zero, x, z;
        Rect place; ///< its part of the picture

        Vector2 OnMap(Vector3 point) const { return zero + x * point.x + z * point.z; }
    };
    const std::vector<Floor>& Floors() const { return floors; }
    /// The next one below a point; none in empty space.
    const Floor* FloorBelow(Vector3 point) const;

private:
    struct Chart;
    struct Triangle;

    std::vector<Cluster> clusters;
    std::vector<DrawnPoint> points;
    PointLists places;
    std::vector<uint32_t> indices;
    std::vector<Color32> lightMap;
    int mapHeight = 0;
    std::vector<Floor> floors;
    SunMap sun;
};

}
