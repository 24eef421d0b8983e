#pragma once

#include "engine/drawing/ScreenArea.h"
#include "engine/math/Matrix.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/Triangles.h"

namespace merivo {

class Camera;
struct StoredPicture;

/// The meshes of all graphics at their places, cut by their masks, in the order in which they are drawn. It knows what
/// looks different from before, so that only that is drawn again.
class Composition {
public:
    using Vertex = Triangles::Corner;
    enum class Purpose {
        Show,
        OpenMask, ///< what follows goes through a shape that can't be described by its edges
        CloseMask ///< that shape
    };
    /// What became of one graphic.
    struct Piece {
        int graphic = 0;
        Purpose purpose = Purpose::Show;
        const Canvas* canvas = nullptr; ///< none for those that lie over the screen
        unsigned texture = 0;
        uint64_t looks = 0;   ///< as they were when this was filled
        uint64_t through = 0; ///< which opened masks
        bool isPlain = false; ///< without a picture
        uint32_t firstVertex = 0, vertexCount = 0, vertexRoom = 0, firstIndex = 0, indexRoom = 0;
        Rect bounds;     ///< in pixels. All there is, for what stands in the world
        Rect solid;      ///< hides everything within; most have none
        Bounds space;    ///< in the world, for what cameras see
        size_t last = 0; ///< of what an opened mask applies to: the piece that closes it
    };
    const std::vector<Piece>& Pieces() const { return pieces; }
    const std::vector<Vertex>& Vertices() const { return vertices; }
    const std::vector<uint32_t>& Indices() const { return indices; }

    enum class Change { None, Some, All };
    /// What has changed since the last call.
    Change Update();
    /// The pieces that were written anew, after some changes.
    const std::vector<size_t>& Changes() const { return changes; }

    struct Difference {
        ScreenArea screen;           ///< where the canvases over it look different
        std::vector<Bounds> inWorld; ///< the same for those that cameras see
        bool isEverywhere = false;   ///< they may look different anywhere
    };
    /// Since the last call of this.
    Difference TakeDifference() { return std::exchange(difference, {}); }

    /// From the pixels that pieces of this canvas count in to the world. Those that stand in the world count in its
    /// units.
    static Matrix ToWorld(const Canvas& canvas);
    /// The pixels of a camera's picture that something in there can cover. Empty when it is out of sight.
    static IntRect PixelsIn(const Camera& camera, const Bounds& space);

private:
    /// What a mask and those above it leave over: the space in front of all planes, and inside of the shapes.
    struct Opening {
        size_t firstPlane = 0, planeCount = 0;
        bool isShape = false;
    };

    void ComposeAll();
    /// Writes over what looks different, where that has the room. False when it hasn't.
    bool Rewrite();
    bool Rewrite(const DisplayItem& item, size_t place);
    void Open(const DisplayMask& mask);
    /// Opens the shapes that are missing for what is below `mask`, and closes those that no longer matter.
    void Enter(int mask);
    /// Leaves the mesh as it shows in `shape`. None when nothing of it shows.
    const StoredPicture* Shape(const DisplayItem& item, Purpose purpose);
    bool FindCuts(const BuiltMesh& mesh, const Matrix& place, const Opening& opening, float margin);
    void Add(const DisplayItem& item, Purpose purpose);
    void Fill(Piece& piece, const DisplayItem& item, const StoredPicture* picture);
    bool IsInPixels() const { return !canvas || canvas->Mode() != CanvasMode::World; }

    void Compare(const std::vector<Piece>& before, const std::vector<Vertex>& verticesBefore);
    void Differs(const Piece& piece);

    unsigned version = 0, listVersion = 0;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Piece> pieces;
    std::vector<size_t> changes;
    Difference difference;

    static constexpr size_t None = -1;
    struct Place {
        size_t piece = None;
        uint64_t looks = 0;
    };
    std::vector<Place> places; ///< one for each item
    std::vector<uint64_t> maskLooks;
    std::vector<Opening> openings;
    std::vector<Plane> planes;
    std::vector<std::pair<int, size_t>> opened; ///< masks, and the pieces that opened them
    std::vector<Matrix> canvasPlaces;
    const Canvas* canvas = nullptr;

    // Kept for their memory.
    std::vector<Vector2> outline;
    std::vector<Plane> cuts;
    Triangles shape;
    std::vector<int> above;
    std::vector<Piece> piecesBefore;
    std::vector<Vertex> verticesBefore;
};

}
