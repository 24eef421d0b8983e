#pragma once

#include "engine/navigation/NavObstacle.h"
#include "engine/navigation/NavSurface.h"
#include "engine/physics/Collider.h"

class dtNavMesh;

namespace merivo {

/// Finds out where agents can walk, in square tiles: what comes and goes touches only a few of them.
class NavGround {
public:
    static NavGround& Get();
    NavGround();
    ~NavGround();

    // The surface that came last counts.
    void Add(NavSurface& surface);
    void Remove(NavSurface& surface);
    void Add(NavObstacle& obstacle);
    void Remove(NavObstacle& obstacle);
    void MarkForRebuild() { isStale = true; }
    /// Once a frame. Whoever asked while a scene was still coming has seen a part of it.
    void Settle();
    /// Once, after a surface came: a frame that brought a scene has enough to do.
    bool IsNew() { return std::exchange(isNew, false); }

    /// As the scene is at this moment; none when there is nothing to walk on. Another one takes its place after a
    /// rebuild, and `Version` counts them.
    dtNavMesh* Mesh();
    unsigned Version() const { return version; }
    /// How far places of the mesh lie above the ground.
    static constexpr float Height = 0.01f;
    /// Marks polygons of the mesh where guests don't go.
    static constexpr uint16_t StaffOnly = 2;

private:
    struct Geometry;
    struct Tile;
    /// What an obstacle covers, with room for an agent around it.
    struct Footprint {
        std::array<Vector3, 4> corners;
        float bottom = 0, top = 0;
        bool letsStaffPass = false;
        bool operator==(const Footprint&) const = default;
    };

    /// Colliders that are a part of the ground, or stand on it for good.
    std::vector<Ref<Collider>> FindFirm() const;
    void Build();
    void BuildTile(const Geometry& geometry, Tile& tile) const;
    /// Cuts the obstacles out, and puts the rest into the mesh.
    void Finish(const std::vector<Tile*>& changed);
    void CutOut(Tile& tile) const;
    Footprint FootprintOf(const NavObstacle& obstacle) const;
    void FindFootprints();
    void FollowObstacles();

    std::vector<Ref<NavSurface>> surfaces;
    std::vector<Ref<NavObstacle>> obstacles;
    std::vector<Footprint> footprints, present; ///< those that are cut out, and those of this moment
    bool isStale = true, isSettled = true, isNew = false;
    size_t firmCount = 0; ///< of the colliders that it was built from
    unsigned version = 0;

    std::vector<std::unique_ptr<Tile>> tiles;
    std::unique_ptr<dtNavMesh, void (*)(dtNavMesh*)> mesh;
};

}
