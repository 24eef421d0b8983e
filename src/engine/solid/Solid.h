#pragma once

#include "engine/solid/MeshDetail.h"
#include "engine/solid/MeshRenderer.h"
#include "engine/solid/SunMap.h"

namespace merivo {

/// How one part of a mesh looks, as it is drawn.
struct PartLook {
    explicit PartLook(const Material* material);
    Matter matter;
    float alpha = 1;
    bool isSeeThrough = false;
    std::shared_ptr<Picture> picture;

    /// Whether it can share a draw call with everything else that has only colours.
    bool IsPlain() const { return !isSeeThrough && !picture; }
};

/// What the drawer knows of a `MeshRenderer`: numbers that other threads may read while they draw.
class Solid {
public:
    explicit Solid(MeshRenderer& renderer) : renderer(renderer) {}
    static Solid& Of(MeshRenderer& renderer);

    /// On the main thread, before each picture. True when it looks different now. Without `stirs`, people stay as the
    /// last call found them.
    bool Follow(bool stirs = true);
    /// Whether bones or a face have moved by more than this since then.
    bool HasStirred(float unseen) const;
    /// When it last did.
    double FollowedAt() const { return followedAt; }

    enum class Rest {
        New,     ///< just came, and may stay where it is
        Still,   ///< its light is computed once, with the room
        Changing ///< has moved or changed its colours, and may do so again
    };
    Rest rest = Rest::New;
    bool hasMoved = false; ///< since it was still, so its shadow is wrong
    unsigned shownAt = 0;  ///< the picture for which it was last there

    const MeshRenderer& Renderer() const { return renderer; }
    const MeshDetail::Set* Details() const { return details; }
    const std::vector<PartLook>& Looks() const { return looks; }
    const std::vector<Matrix>& Places() const { return places; }
    Vector3 Center() const { return center; }
    float Radius() const { return radius; }
    bool IsMirrored() const { return isMirrored; }
    bool HasBones() const { return hasBones; }
    /// Counts how often it looked different.
    unsigned Changes() const { return changes; }

    /// Where its points are now. Keeps what it has for as long as nothing moves.
    PointLists& Pose(int level);

private:
    struct Posed {
        MeshDetail::Shape shape;
        PointLists points;
        unsigned shapeVersion = 0, placeVersion = 0;
    };
    bool FollowPlaces();
    bool FollowMaterials();
    bool FollowShape();

    MeshRenderer& renderer;
    const Mesh* mesh = nullptr;
    const MeshDetail::Set* details = nullptr;
    std::vector<Matrix> places, before;
    std::vector<Vector3> marks;                             ///< a point near each bone
    std::vector<std::pair<const Material*, int>> materials; ///< with their versions
    std::vector<PartLook> looks;
    std::vector<float> weights;
    unsigned shapeVersion = 1, placeVersion = 1, changes = 0;
    double followedAt = -INFINITY;
    std::array<Posed, MeshDetail::Levels> posed;
    Vector3 center;
    float radius = 0;
    bool isMirrored = false, hasBones = false;
};

}
