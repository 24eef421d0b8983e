#pragma once

#include <cstdint>
#include <vector>

#include "engine/math/Matrix.h"
#include "engine/math/Ray.h"
#include "engine/ui/DisplayList.h"

namespace merivo {

struct StoredPicture;

/// The meshes of all graphics at their places in the world, cut by their masks and joined to as few draws as their
/// order allows.
class Composition {
public:
    struct Vertex {
        Vector3 position;
        Vector3 uv; ///< the third part is the layer of the texture
        Color32 color;
    };
    enum class Purpose {
        Show,
        Cut, ///< marks the shape of a mask that can't be described by its edges
        Restore
    };
    struct Draw {
        const Canvas* canvas; ///< none for those that lie over the screen
        unsigned texture;
        Purpose purpose;
        int depth; ///< how many masks were marked before
        uint32_t first, count;
        bool Joins(const Draw& other) const {
            return canvas == other.canvas && texture == other.texture && purpose == other.purpose &&
                   depth == other.depth;
        }
    };

    enum class Change { None, Some, All };
    /// What has changed since the last call.
    Change Update();
    /// Where, after some changes: the places of single graphics among the vertices and indices.
    struct Slot {
        uint32_t firstVertex = 0, vertexRoom = 0, firstIndex = 0, indexRoom = 0;
        unsigned texture = 0;
        unsigned looks = 0; ///< as they were when this was filled
    };
    const std::vector<Slot>& Changes() const { return changes; }

    const std::vector<Vertex>& Vertices() const { return vertices; }
    const std::vector<uint32_t>& Indices() const { return indices; }
    const std::vector<Draw>& Draws() const { return draws; }

private:
    /// What a mask and those above it leave over: the space in front of all planes, and inside of the marked shapes.
    struct Opening {
        size_t firstPlane = 0, planeCount = 0;
        int depth = 0;
        bool isMarked = false;
    };

    void ComposeAll();
    /// Writes over what looks different, where that has the room. False when it hasn't.
    bool Rewrite();
    bool Rewrite(const DisplayItem& item, Slot& slot);
    void Open(const DisplayMask& mask);
    /// Marks the shapes that are missing for what is below `mask`, and restores those that no longer matter.
    void Enter(int mask);
    /// Leaves the mesh as it shows in `corners` and `triangles`. None when nothing of it shows.
    const StoredPicture* Shape(const DisplayItem& item, Purpose purpose);
    void Cut();
    void Add(const DisplayItem& item, Purpose purpose, Slot& slot);
    void Fill(const Slot& slot);
    bool FindCuts(const BuiltMesh& mesh, const Matrix& place, const Opening& opening);

    unsigned version = 0, listVersion = 0;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Draw> draws;

    std::vector<Slot> slots; ///< one for each item
    std::vector<Slot> changes;
    std::vector<unsigned> maskLooks;
    std::vector<Opening> openings;
    std::vector<Plane> planes;
    std::vector<int> marked;
    const Canvas* canvas = nullptr;

    // Kept for their memory.
    std::vector<Vector2> outline;
    std::vector<Plane> cuts;
    std::vector<Vertex> corners, whole, polygon, rest;
    std::vector<uint32_t> triangles;
    std::vector<int> above;
};

}
