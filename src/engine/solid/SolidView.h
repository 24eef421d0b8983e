#pragma once

#include "engine/drawing/Camera.h"
#include "engine/solid/Sieve.h"
#include "engine/solid/SolidWorld.h"

namespace merivo {

/// Triangles that are drawn together: a part of the list of all indices.
struct Batch {
    const PartLook* look = nullptr; ///< none for what has only colours
    const SolidWorld::SeenSprite* sprite = nullptr;
    bool isStill = false, isMapped = false; ///< where its points are, and whether the light picture lies on them
    size_t first = 0, count = 0;
    float distance = 0;
};

/// What one camera sees of the world, as lists for the graphics card. They are kept, so that a frame needs no new
/// memory.
class SolidView {
public:
    /// `withRoom` is false when somebody has a picture of what stands still and isn't see-through; the view must be the
    /// same as at the last call then.
    void Find(const SolidWorld& world, const Camera& camera, int samples, bool withRoom);

    const std::vector<DrawnPoint>& Points() const { return points; } ///< of what moves
    const std::vector<uint32_t>& Indices() const { return indices; }
    /// From near to far, so that what is hidden costs little.
    const std::vector<Batch>& MovingBatches() const { return moving; }
    const std::vector<Batch>& StillBatches() const { return still; }
    /// The parts of the room that show, each with its distance.
    const std::vector<std::pair<float, uint32_t>>& SeenClusters() const { return order; }
    /// From far to near.
    const std::vector<Batch>& SeeThroughBatches() const { return seeThrough; }

    struct FloorShadows {
        const StillRoom::Floor* floor;
        size_t first, count;
    };
    const std::vector<FloorShadows>& Shadows() const { return shadows; }
    /// Where feet and other limbs are near a floor: squares that are dark in their middle.
    const Batch& Touches() const { return touches; }

    /// Bits, one for each of those who move; large crowds share them. The last one is for all sprites.
    using Actors = uint64_t;
    /// Whose the triangles are that begin at an index, and where somebody else's follow.
    std::pair<Actors, size_t> OwnerAt(size_t index) const;
    /// Who looks different since the last call of this.
    Actors TakeChanged() { return std::exchange(changed, 0); }

private:
    /// The triangles of one part, when they can't join those that have only colours.
    struct OtherPart {
        const PartLook* look = nullptr;
        std::vector<uint32_t> indices;
    };
    /// How something that changes is drawn: in the same view, the same points.
    struct Look {
        int id = 0;
        unsigned changes = 0;
        int level = 0; ///< of detail
        bool isSeen = false;
        uint32_t firstPoint = 0;
        // Its shadow on the floor needs few triangles.
        const StillRoom::Floor* floor = nullptr; ///< none when it throws no shadow
        uint32_t firstShadowPoint = 0;
        bool operator==(const Look&) const = default;
    };
    struct Actor : Look {
        Solid* solid = nullptr;
        bool hasChanged = true;
        std::vector<Color32> colors;
        std::vector<uint32_t> plain;
        std::vector<OtherPart> others;
        size_t otherCount = 0;

        const MeshDetail& Detail(int atLevel) const { return *(*solid->Details())[atLevel]; }
        int ShadowLevel() const { return solid->HasBones() ? MeshDetail::Levels - 1 : 0; }
        std::vector<uint32_t>& Other(const PartLook& look);
    };

    /// Since the last call of this.
    bool IsOtherView(const Camera& camera, int samples);
    size_t FindActors(const Sieve& sieve, const Camera& camera, bool isOtherView);
    bool IsAroundEye(const Solid& solid) const;
    void Draw(Actor& actor, const Sieve& sieve);
    void Sift(size_t cluster, const Sieve& sieve);
    // These fill the list of indices.
    void AddActors();
    void AddRoom(bool withRoom);
    void AddSprites();
    void AddShadows();
    void AddTouches();
    void Add(Batch batch, const std::vector<uint32_t>& found);
    /// For all indices that follow.
    void SetOwner(Actors owner);
    static Actors BitOf(size_t actor) { return Actors{1} << actor % 63; }
    static constexpr Actors AllSprites = Actors{1} << 63;

    const SolidWorld* world = nullptr;
    Vector3 eye;
    std::tuple<Matrix, Vector2, int, unsigned, Illumination> seenFrom; ///< with which samples, room and light
    Actors changed = 0;
    std::vector<std::pair<size_t, Actors>> owners; ///< of indices, from each first one on
    std::vector<Actor> actors;
    size_t actorCount = 0;
    std::vector<std::vector<uint32_t>> clusters; ///< what shows of each
    std::vector<std::pair<float, uint32_t>> order;

    std::vector<DrawnPoint> points;
    std::vector<uint32_t> indices;
    std::vector<Batch> moving, still, seeThrough;
    std::vector<FloorShadows> shadows;
    Batch touches;
};

}
