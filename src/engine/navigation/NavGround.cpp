/*
 * Turns the colliders and floors below the newest surface into a tiled Detour mesh. Changes only
 * mark things: Mesh() does the work when asked, with Build() after something went stale and then
 * FollowObstacles() on each call. Build() has each tile rasterized once by BuildTile(), which
 * keeps the walkable field. CutOut() works on that field again whenever an obstacle near it comes,
 * goes or moves, and Finish() swaps the result into the mesh. BuildTile() and CutOut() run on
 * workers and write to their own tile alone; the mesh is changed by the calling thread.
 */
#include "engine/navigation/NavGround.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/Recast.h>

#include "engine/core/Exceptions.h"
#include "engine/core/PerRun.h"
#include "engine/core/Workers.h"
#include "engine/log/Console.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/PhysicsWorld.h"

namespace merivo {

namespace {

constexpr int TileCells = 48;
constexpr int MostTiles = 1024; // a hundred metres each way, as fine as the default
// Detour's own limit, DT_VERTS_PER_POLYGON; dtCreateNavMeshData refuses polygons with more.
constexpr int CornersOfPolygon = 6;
constexpr uint8_t StaffArea = 2;

// Recast and Detour allocate with their own functions, so each type has to go back to the matching
// one. The bytes come from dtCreateNavMeshData, hence dtFree and not delete.
struct Deleter {
    void operator()(rcHeightfield* field) const { rcFreeHeightField(field); }
    void operator()(rcCompactHeightfield* field) const { rcFreeCompactHeightfield(field); }
    void operator()(rcContourSet* contours) const { rcFreeContourSet(contours); }
    void operator()(rcPolyMesh* mesh) const { rcFreePolyMesh(mesh); }
    void operator()(rcPolyMeshDetail* mesh) const { rcFreePolyMeshDetail(mesh); }
    void operator()(uint8_t* data) const { dtFree(data); }
};
template <class T>
using Held = std::unique_ptr<T, Deleter>;

// With logging and timers switched off the context keeps no records, so workers can share this
// one.
rcContext& Quiet() {
    static rcContext context(false);
    return context;
}

// Turns a false from the libraries into an exception. What escapes Build() is caught by Mesh(),
// which then has no mesh to give.
void Check(bool isGood) {
    if (!isGood) throw InvalidOperationException("There is no memory for the ground.");
}

// The y of a unit normal is the cosine of the slope: with a limit of 45 degrees (0.707), a slope
// of 50 (0.643) is steep, one of exactly 45 isn't. Normals that point down have a negative y and
// count as steep too.
bool IsSteep(Vector3 normal, float steepest) { return normal.Normalized().y < std::cos(ToRadians(steepest)); }

}

static PerRun<NavGround> ground;
NavGround& NavGround::Get() { return *ground; }

/// Everything that stands still, and the squares that divide it.
struct NavGround::Geometry {
    struct Body {
        std::vector<Vector3> corners;
        // Three indices into the corners for each triangle.
        std::vector<int> triangles;
        std::vector<uint8_t> areas; ///< of the triangles: where it can be walked on
        // It encloses a volume: its normals can be turned outwards, and BuildTile() fills it.
        bool isClosed = false;
        Vector3 min, max;
    };
    std::vector<Body> bodies;
    // Around all bodies. The low corner is also where tile 0, 0 begins.
    Vector3 min, max;
    rcConfig config{};
    // Columns go along x, rows along z.
    int columns = 0, rows = 0;

    // Takes a surface over, with one area for each triangle. A floor can be walked on whatever its
    // slope or winding; an empty surface leaves no body, which Build() relies on to see that there
    // is no ground.
    void Add(PhysicsWorld::Surface surface, float steepest, bool isFloor = false) {
        if (surface.triangles.empty()) return;
        Body body{std::move(surface.corners), std::move(surface.triangles), {}, surface.isClosed, {}, {}};
        body.min = body.max = body.corners.front();
        // The average of the corners, as a point to tell inside from outside.
        Vector3 middle;
        for (Vector3 corner : body.corners) {
            rcVmin(&body.min.x, &corner.x);
            rcVmax(&body.max.x, &corner.x);
            middle += corner / static_cast<float>(body.corners.size());
        }
        for (size_t i = 0; i + 2 < body.triangles.size(); i += 3) {
            Vector3 a = body.corners[body.triangles[i]], b = body.corners[body.triangles[i + 1]],
                    c = body.corners[body.triangles[i + 2]];
            Vector3 normal = Cross(b - a, c - a);
            // The winding of a closed body doesn't matter this way. On the lid of a box, a -
            // middle points up; a normal of (0, -1, 0) gives a negative product and is turned to
            // (0, 1, 0), so the lid can be walked on.
            if (body.isClosed && Dot(normal, a - middle) < 0) normal = -normal;
            // Triangles without a walkable area are still rasterized: nobody stands on them, but
            // they block.
            body.areas.push_back(isFloor || !IsSteep(normal, steepest) ? RC_WALKABLE_AREA : RC_NULL_AREA);
        }
        // The first body sets the bounds; otherwise the zero they start with would stretch them to
        // the origin.
        if (bodies.empty()) min = body.min, max = body.max;
        rcVmin(&min.x, &body.min.x);
        rcVmax(&max.x, &body.max.x);
        bodies.push_back(std::move(body));
    }
};

/// A square of the ground.
struct NavGround::Tile {
    // Column and row; y counts along z.
    int x = 0, y = 0;
    rcConfig config{};
    // Kept after the build, so that obstacles can be cut out anew without rasterizing the scene.
    Held<rcCompactHeightfield> field;
    std::vector<uint8_t> areas; ///< of the field, without obstacles
    Held<uint8_t> data;         ///< for the mesh, until it is there
    int size = 0;               ///< of the data
    // 0 while the mesh has nothing of this tile.
    dtTileRef name = 0;         ///< in the mesh
};

NavGround::NavGround() : mesh(nullptr, dtFreeNavMesh) {}
NavGround::~NavGround() = default;

// Besides the rebuild, this makes the next Settle() count the colliders once more.
void NavGround::Add(NavSurface& surface) {
    surfaces.push_back(&surface);
    isStale = true;
    isSettled = false;
    isNew = true;
}

// The rebuild uses the surface that came before this one, or clears everything when none is left.
void NavGround::Remove(NavSurface& surface) {
    std::erase(surfaces, &surface);
    isStale = true;
}

// Nothing goes stale here: FollowObstacles() notices the new footprint and renews only the tiles
// it touches.
void NavGround::Add(NavObstacle& obstacle) { obstacles.push_back(&obstacle); }

void NavGround::Remove(NavObstacle& obstacle) { std::erase(obstacles, &obstacle); }

void NavGround::Settle() {
    // The exchange lets the comparison happen once after each new surface, not every frame.
    if (std::exchange(isSettled, true) || surfaces.empty()) return;
    // If the ground was built from 10 colliders and 14 are there now, the rest of the scene came
    // later. Only the number is compared, not which ones they are.
    isStale |= firmCount != FindFirm().size();
}

// Needs at least one surface. Whatever belongs to an agent or an obstacle is left out, even below
// an inactive one: agents move, and obstacles are cut out by their footprints instead.
std::vector<Ref<Collider>> NavGround::FindFirm() const {
    auto colliders = surfaces.back()->Host().FindAllBelow<Collider>();
    std::erase_if(colliders, [](auto& collider) {
        auto& host = collider->Host();
        return !collider->IsEnabled() || collider->IsTrigger() || As<CharacterController>(collider.Get()) ||
               collider->Body() || host.template FindAbove<NavAgent>(Inactive::Include) ||
               host.template FindAbove<NavObstacle>(Inactive::Include);
    });
    return colliders;
}

dtNavMesh* NavGround::Mesh() {
    if (isStale) {
        // Cleared before the build, so one that fails isn't tried again on each call, only after
        // the next change.
        isStale = false;
        // Counts up even when no mesh results, so that whoever holds the old one notices it is
        // gone.
        version++;
        mesh = nullptr;
        tiles.clear();
        footprints.clear();
        if (!surfaces.empty()) {
            try {
                Build();
            } catch (const Exception& e) {
                // A half-built mesh is dropped together with its tiles, and FollowObstacles() is
                // skipped.
                mesh = nullptr;
                tiles.clear();
                Console::Error("Nobody can walk here: " + e.Message(), surfaces.back());
            }
        }
    }
    if (mesh) FollowObstacles();
    return mesh.get();
}

void NavGround::Build() {
    const NavSurface& surface = *surfaces.back();
    Geometry geometry;
    auto colliders = FindFirm();
    // Counts colliders that yield no surface too, just as Settle() does.
    firmCount = colliders.size();
    for (auto& collider : colliders)
        if (auto found = PhysicsWorld::Get().SurfaceOf(*collider)) geometry.Add(std::move(*found), surface.steepest);
    for (auto& floor : surface.floors) {
        PhysicsWorld::Surface drawn;
        for (Vector3 corner : floor.corners) drawn.corners.push_back(surface.Host().ToWorld(corner));
        // A fan around the first corner: five corners give (0, 1, 2), (0, 2, 3) and (0, 3, 4).
        // Fewer than three give none, and Add() drops the floor.
        for (int i = 2; i < static_cast<int>(drawn.corners.size()); i++)
            drawn.triangles.insert(drawn.triangles.end(), {0, i - 1, i});
        geometry.Add(std::move(drawn), surface.steepest, true);
    }
    if (geometry.bodies.empty()) return;

    rcConfig& config = geometry.config;
    const float side = std::max(geometry.max.x - geometry.min.x, geometry.max.z - geometry.min.z);
    // Large grounds get coarser cells: 1024 tiles are 32 each way, so a side of 300 needs at least
    // 300 / 48 / 32 = 0.195. The 0.01 keeps the divisions below away from zero.
    config.cs = std::max({surface.cellSize, 0.01f, side / TileCells / std::sqrt(static_cast<float>(MostTiles))});
    config.ch = std::max(Height, surface.agentHeight / 200); // the library counts up to 255
    config.walkableSlopeAngle = surface.steepest;
    // Height and radius are rounded up and the step down, so rounding doesn't let agents through
    // where they don't fit. A radius of 0.3 in cells of 0.2 becomes 2 cells, which is 0.4.
    config.walkableHeight = static_cast<int>(std::ceil(surface.agentHeight / config.ch));
    config.walkableClimb = static_cast<int>(surface.stepHeight / config.ch);
    config.walkableRadius = static_cast<int>(std::ceil(surface.agentRadius / config.cs));
    config.maxEdgeLen = static_cast<int>(12 / config.cs);
    config.maxSimplificationError = 1.3f;
    // Half a square unit, in cells: with cells of 0.2 that is 0.5 / 0.04, cut to 12.
    config.minRegionArea = static_cast<int>(0.5f / (config.cs * config.cs)); // smaller ones are tops of tables
    config.mergeRegionArea = 20 * 20;
    config.maxVertsPerPoly = CornersOfPolygon;
    config.detailSampleDist = 6 * config.cs;
    config.detailSampleMaxError = config.ch;
    config.tileSize = TileCells;
    // Each tile also sees a strip of its neighbours. Without it, erosion and regions would treat
    // the tile's edge as the end of the ground.
    config.borderSize = config.walkableRadius + 3;
    const float width = TileCells * config.cs;
    // The part of a tile that is left over needs one of its own: 30 units in tiles of 9.6 are
    // 3.125, so 4 columns.
    geometry.columns = static_cast<int>((geometry.max.x - geometry.min.x) / width) + 1;
    geometry.rows = static_cast<int>((geometry.max.z - geometry.min.z) / width) + 1;

    dtNavMeshParams params{};
    rcVcopy(params.orig, &geometry.min.x);
    params.tileWidth = params.tileHeight = width;
    params.maxTiles = geometry.columns * geometry.rows;
    // With 32-bit names, polygons take 11 bits. Even 33 * 33 = 1089 tiles take 11 more, which
    // leaves the 10 that init() demands for its salt.
    params.maxPolys = 1 << 11; // both fit into the names of polygons
    mesh.reset(dtAllocNavMesh());
    Check(mesh && dtStatusSucceed(mesh->init(&params)));
    for (int y = 0; y < geometry.rows; y++)
        for (int x = 0; x < geometry.columns; x++) {
            tiles.push_back(std::make_unique<Tile>());
            tiles.back()->x = x;
            tiles.back()->y = y;
        }
    Workers::Get().Run(tiles.size(), [&](size_t i) { BuildTile(geometry, *tiles[i]); });
    // Only after the workers are done, as they find their tiles by index.
    std::erase_if(tiles, [](auto& tile) { return !tile->field; });
    FindFootprints();
    // Before Finish(), because CutOut() reads them; and FollowObstacles() then finds nothing to do
    // right after a build.
    footprints = present;
    std::vector<Tile*> all;
    for (auto& tile : tiles) all.push_back(tile.get());
    Finish(all);
}

namespace {

/// Closed bodies are filled, so that nobody walks inside.
void Fill(const rcHeightfield& hull, rcHeightfield& field, int climb) {
    // The hull holds a single body. In each column its lowest and highest span become one: a
    // bottom at 0 to 1 and a lid at 99 to 100 give 0 to 100, with the area of the lid.
    for (int cell = 0; cell < hull.width * hull.height; cell++) {
        const rcSpan* first = hull.spans[cell];
        if (!first) continue;
        const rcSpan* last = first;
        while (last->next) last = last->next;
        Check(rcAddSpan(&Quiet(), field, cell % hull.width, cell / hull.width, static_cast<uint16_t>(first->smin),
                        static_cast<uint16_t>(last->smax), static_cast<uint8_t>(last->area), climb));
    }
}

}

/// Where there is nothing, the tile gets no field.
void NavGround::BuildTile(const Geometry& geometry, Tile& tile) const {
    // A copy for each tile, since the bounds and the size differ from the shared one.
    rcConfig& config = tile.config = geometry.config;
    const float width = TileCells * config.cs, border = static_cast<float>(config.borderSize) * config.cs;
    Vector3 min = geometry.min + Vector3(static_cast<float>(tile.x) * width, 0, static_cast<float>(tile.y) * width);
    Vector3 max{min.x + width, geometry.max.y + 1, min.z + width};
    // The box grows by the border on all four sides, so neighbouring tiles overlap.
    min -= {border, 0, border};
    max += {border, 0, border};
    rcVcopy(config.bmin, &min.x);
    rcVcopy(config.bmax, &max.x);
    config.width = config.height = TileCells + 2 * config.borderSize;

    auto make = [&] {
        Held<rcHeightfield> field(rcAllocHeightfield());
        Check(field && rcCreateHeightfield(&Quiet(), *field, config.width, config.height, config.bmin, config.bmax,
                                           config.cs, config.ch));
        return field;
    };
    auto field = make();
    bool isEmpty = true;
    for (auto& body : geometry.bodies) {
        if (body.min.x > max.x || body.max.x < min.x || body.min.z > max.z || body.max.z < min.z) continue;
        isEmpty = false;
        // A closed body gets a heightfield of its own. In a shared one, Fill() would also close
        // the gaps between different bodies, such as the room under a bridge.
        auto hull = body.isClosed ? make() : nullptr;
        Check(rcRasterizeTriangles(&Quiet(), &body.corners[0].x, static_cast<int>(body.corners.size()),
                                   body.triangles.data(), body.areas.data(), static_cast<int>(body.areas.size()),
                                   hull ? *hull : *field, config.walkableClimb));
        if (hull) Fill(*hull, *field, config.walkableClimb);
    }
    if (isEmpty) return;
    // This filter makes low steps walkable again and would undo the verdict of the ledge filter,
    // so it has to come first.
    rcFilterLowHangingWalkableObstacles(&Quiet(), config.walkableClimb, *field);
    rcFilterLedgeSpans(&Quiet(), config.walkableHeight, config.walkableClimb, *field);
    rcFilterWalkableLowHeightSpans(&Quiet(), config.walkableHeight, *field);
    Held<rcCompactHeightfield> open(rcAllocCompactHeightfield());
    Check(open && rcBuildCompactHeightfield(&Quiet(), config.walkableHeight, config.walkableClimb, *field, *open));
    // Takes the agent's radius off the edges, so that the mesh says where its middle can be.
    Check(rcErodeWalkableArea(&Quiet(), config.walkableRadius, *open));
    // A copy, because CutOut() writes obstacles into the areas of the field itself.
    tile.areas.assign(open->areas, open->areas + open->spanCount);
    tile.field = std::move(open);
}

void NavGround::Finish(const std::vector<Tile*>& changed) {
    Workers::Get().Run(changed.size(), [&](size_t i) { CutOut(*changed[i]); });
    for (Tile* tile : changed) {
        // The old tile goes first, as addTile() refuses a place that is taken. Where obstacles now
        // cover everything there is no new data, and the place stays empty.
        if (tile->name) mesh->removeTile(std::exchange(tile->name, 0), nullptr, nullptr);
        if (tile->data &&
            dtStatusSucceed(mesh->addTile(tile->data.get(), tile->size, DT_TILE_FREE_DATA, 0, &tile->name)))
            tile->data.release(); // it is the mesh's now
        // Frees the data if the mesh didn't take it; after release() there is nothing left to
        // free.
        tile->data = nullptr;
    }
}

void NavGround::CutOut(Tile& tile) const {
    rcCompactHeightfield& field = *tile.field;
    const rcConfig& config = tile.config;
    // Starts from the ground without obstacles, or those that have left would stay cut out.
    std::ranges::copy(tile.areas, field.areas);
    // Cells that can't be walked on are skipped by the marking. So a staff footprint opens no
    // blocked ground, and where it overlaps a closed one, closed wins in either order.
    for (auto& footprint : footprints)
        rcMarkConvexPolyArea(&Quiet(), &footprint.corners[0].x, 4, footprint.bottom, footprint.top,
                             footprint.letsStaffPass ? StaffArea : RC_NULL_AREA, field);

    // The regions grow along these distances, so they have to be there first.
    Check(rcBuildDistanceField(&Quiet(), field));
    Check(rcBuildRegions(&Quiet(), field, config.borderSize, config.minRegionArea, config.mergeRegionArea));
    Held<rcContourSet> contours(rcAllocContourSet());
    Check(rcBuildContours(&Quiet(), field, config.maxSimplificationError, config.maxEdgeLen, *contours));
    // Nothing to walk on is no failure: the tile has no data, and Finish() only takes the old one
    // out.
    if (contours->nconts == 0) return;
    Held<rcPolyMesh> polygons(rcAllocPolyMesh());
    Check(rcBuildPolyMesh(&Quiet(), *contours, config.maxVertsPerPoly, *polygons));
    if (polygons->npolys == 0) return;
    Held<rcPolyMeshDetail> heights(rcAllocPolyMeshDetail());
    Check(rcBuildPolyMeshDetail(&Quiet(), *polygons, field, config.detailSampleDist, config.detailSampleMaxError,
                                *heights));
    // Staff polygons carry StaffOnly in place of 1, not besides it, so a filter can leave out
    // exactly these. Without any flag, Detour's default filter would let nobody through.
    for (int i = 0; i < polygons->npolys; i++) polygons->flags[i] = polygons->areas[i] == StaffArea ? StaffOnly : 1;

    dtNavMeshCreateParams params{};
    params.verts = polygons->verts;
    params.vertCount = polygons->nverts;
    params.polys = polygons->polys;
    params.polyAreas = polygons->areas;
    params.polyFlags = polygons->flags;
    params.polyCount = polygons->npolys;
    params.nvp = polygons->nvp;
    params.detailMeshes = heights->meshes;
    params.detailVerts = heights->verts;
    params.detailVertsCount = heights->nverts;
    params.detailTris = heights->tris;
    params.detailTriCount = heights->ntris;
    // Back from cells to units, with the rounding of Build() included.
    params.walkableHeight = static_cast<float>(config.walkableHeight) * config.ch;
    params.walkableRadius = static_cast<float>(config.walkableRadius) * config.cs;
    params.walkableClimb = static_cast<float>(config.walkableClimb) * config.ch;
    params.tileX = tile.x;
    params.tileY = tile.y;
    rcVcopy(params.bmin, polygons->bmin);
    rcVcopy(params.bmax, polygons->bmax);
    params.cs = config.cs;
    params.ch = config.ch;
    params.buildBvTree = true;
    uint8_t* data = nullptr;
    if (dtCreateNavMeshData(&params, &data, &tile.size)) tile.data.reset(data);
}

// A box seen from above, as four corners in order around it, which the marking of a convex polygon
// needs.
NavGround::Footprint NavGround::FootprintOf(const NavObstacle& obstacle) const {
    const NavSurface& surface = *surfaces.back();
    const Matrix& place = obstacle.Host().WorldMatrix();
    Vector3 middle = place.Point(obstacle.Center());
    auto reach = [&](Vector3 axis, float size) {
        Vector3 whole = place.Direction(axis) * (size / 2);
        whole.y = 0;
        // The field was eroded before obstacles are cut out, so they bring the agent's radius
        // themselves: a size of 2 on an unscaled object and a radius of 0.3 reach 1.3 from the
        // middle. An area for staff needs no such margin.
        return obstacle.LetsStaffPass() ? whole : whole + whole.Normalized() * surface.agentRadius;
    };
    Vector3 x = reach({1, 0, 0}, obstacle.Size().x), z = reach({0, 0, 1}, obstacle.Size().z);
    float half = std::abs(place.Direction({0, 1, 0}).y * obstacle.Size().y / 2);
    // The bottom is lowered by the agent's height to block the ground below things that hang too
    // low. One that begins at 1 blocks from -0.8 for an agent of 1.8, so nobody walks under it on
    // ground at 0.
    return {{middle - x - z, middle - x + z, middle + x + z, middle + x - z},
            middle.y - half - surface.agentHeight,
            middle.y + half,
            obstacle.LetsStaffPass()};
}

void NavGround::FindFootprints() {
    present.clear();
    for (auto& obstacle : obstacles) present.push_back(FootprintOf(*obstacle));
}

void NavGround::FollowObstacles() {
    FindFootprints();
    // While no obstacle moves, a call ends here. The comparison is exact, so the smallest movement
    // renews tiles.
    if (present == footprints) return;

    std::vector<Footprint> changes;
    auto collect = [&](const std::vector<Footprint>& from, const std::vector<Footprint>& missing) {
        for (auto& footprint : from)
            if (std::ranges::find(missing, footprint) == missing.end()) changes.push_back(footprint);
    };
    // An obstacle that moved is in both lists with different footprints. Both count: the new place
    // has to be cut out, and the old one given back.
    collect(present, footprints);
    collect(footprints, present);
    footprints = present;
    std::vector<Tile*> changed;
    for (auto& tile : tiles) {
        const rcConfig& config = tile->config;
        if (std::ranges::any_of(changes, [&](const Footprint& change) {
                Vector3 min = change.corners[0], max = min;
                for (Vector3 corner : change.corners) {
                    rcVmin(&min.x, &corner.x);
                    rcVmax(&max.x, &corner.x);
                }
                // The bounds include the border. With tiles of 9.6 from 0 and a border of 1, an
                // obstacle at x = 20 lies in the third tile, but the second reaches up to 20.2 and
                // is renewed too.
                return min.x < config.bmax[0] && max.x > config.bmin[0] && min.z < config.bmax[2] &&
                       max.z > config.bmin[2];
            }))
            changed.push_back(tile.get());
    }
    Finish(changed);
}

// The components

void NavFloor::Describe(TypeBuilder<NavFloor>& type) { type.Field("corners", &NavFloor::corners).Transparent(); }

void NavSurface::Describe(TypeBuilder<NavSurface>& type) {
    type.Field("floors", &NavSurface::floors)
        .Field("agentRadius", &NavSurface::agentRadius)
        .Field("agentHeight", &NavSurface::agentHeight)
        .Field("stepHeight", &NavSurface::stepHeight)
        .Field("steepest", &NavSurface::steepest)
        .Field("cellSize", &NavSurface::cellSize)
        .Method("Rebuild", &NavSurface::Rebuild);
}

// Only marks the ground; the next Mesh() builds it, however often this was called before.
void NavSurface::Rebuild() { NavGround::Get().MarkForRebuild(); }

void NavSurface::Enabled() { NavGround::Get().Add(*this); }

void NavSurface::Disabled() { NavGround::Get().Remove(*this); }

// Changes to these need no rebuild, since each Mesh() works out the footprints afresh.
void NavObstacle::Describe(TypeBuilder<NavObstacle>& type) {
    type.Field("center", &NavObstacle::center)
        .Field("size", &NavObstacle::size)
        .Field("letsStaffPass", &NavObstacle::letsStaffPass);
}

void NavObstacle::Enabled() { NavGround::Get().Add(*this); }

// The next Mesh() misses its footprint and gives the ground back.
void NavObstacle::Disabled() { NavGround::Get().Remove(*this); }

}
