/*
 * Turns a world and a camera into one list of indices, cut into batches, and a list of the points
 * that move. Find first gives each moving solid a slot, a level of detail and a range of points,
 * then lets jobs fill these and sift the clusters of the room, and finally joins the results on
 * one thread. Actors that look the same as in the last call keep their points and triangles.
 * Owners are noted along the index list, so that changes can be traced to those who caused them.
 */
#include "engine/solid/SolidView.h"

#include "engine/core/Workers.h"
#include "engine/drawing/Picture.h"

namespace merivo {

/// Fewer pixels than these between its head and its feet, and a body does with the next level of detail.
constexpr float LevelHeights[] = {900, 300, 100};
/// How far from its middle something may throw a shadow, in sizes of its own.
constexpr float ShadowReach = 2.5f;

// Slots beyond otherCount keep their memory from earlier frames. The result holds only until the
// next call, which may move the slots.
std::vector<uint32_t>& SolidView::Actor::Other(const PartLook& look) {
    if (otherCount == others.size()) others.emplace_back();
    auto& other = others[otherCount++];
    other.look = &look;
    other.indices.clear();
    return other.indices;
}

void SolidView::Find(const SolidWorld& newWorld, const Camera& camera, int samples, bool withRoom) {
    world = &newWorld;
    eye = camera.Host().Position();
    Sieve sieve(camera.Projection(), camera.PixelSize(), samples);
    // FindActors runs before the resize, which cuts off the points that sprites and touches
    // appended last time. Actors that haven't changed still find theirs at the same place.
    points.resize(FindActors(sieve, camera, IsOtherView(camera, samples)));
    size_t clusterCount = withRoom ? world->Room().Clusters().size() : 0;
    // Never shrinks: without the room, the lists from the last pass are still needed for its
    // see-through parts.
    clusters.resize(std::max(clusters.size(), clusterCount));
    // The largest jobs first.
    auto find = [&](size_t i) {
        // Jobs can run side by side because each writes only to its own actor, with its solid and
        // range of points, or to its own cluster's list.
        if (i >= actorCount) Sift(i - actorCount, sieve);
        else if (actors[i].hasChanged) Draw(actors[i], sieve);
    };
    // A few people are done before other threads would be awake.
    constexpr size_t fewPoints = 30000;
    // The plain loop leaves the clusters out, which is right only because withRoom is false there.
    if (withRoom || points.size() > fewPoints) Workers::Get().Run(actorCount + clusterCount, find);
    else
        for (size_t i = 0; i < actorCount; i++) find(i);

    indices.clear();
    owners.clear();
    moving.clear();
    still.clear();
    seeThrough.clear();
    AddActors();
    AddRoom(withRoom);
    AddSprites();
    AddShadows();
    AddTouches();
    std::ranges::sort(seeThrough, std::greater(), &Batch::distance);
}

bool SolidView::IsOtherView(const Camera& camera, int samples) {
    auto now = std::tuple(camera.Projection(), camera.PixelSize(), samples, world->RoomVersion(), world->Light());
    const bool isOther = now != seenFrom;
    seenFrom = now;
    return isOther;
}

// An owner without triangles is followed by another entry at the same index; OwnerAt then takes
// the later one.
void SolidView::SetOwner(Actors owner) { owners.emplace_back(indices.size(), owner); }

std::pair<SolidView::Actors, size_t> SolidView::OwnerAt(size_t index) const {
    // With entries at 0, 30, 30 and 60, index 30 gives the second owner of 30 and the end 60.
    auto next = std::ranges::upper_bound(owners, index, {}, &std::pair<size_t, Actors>::first);
    return {next == owners.begin() ? 0 : std::prev(next)->second, next == owners.end() ? indices.size() : next->first};
}

/// Somebody who walks through the view: their face would be seen from inside.
bool SolidView::IsAroundEye(const Solid& solid) const {
    Vector3 way = solid.Center() - eye;
    return solid.HasBones() && std::hypot(way.x, way.z) < 0.35f && std::abs(way.y) < 1.2f;
}

/// How many points they have together.
size_t SolidView::FindActors(const Sieve& sieve, const Camera& camera, bool isOtherView) {
    float pixels = camera.PixelSize().y;
    // Pixels that one unit covers at distance 1. With 1080 pixels and a field of view of 60
    // degrees it is about 935, so a body of 1.7 at distance 3 is some 530 pixels high and gets
    // level 1.
    float perUnit = camera.IsOrthographic() ? pixels / (2 * camera.OrthographicSize())
                                            : pixels / (2 * std::tan(ToRadians(camera.FieldOfView()) / 2));
    const size_t countBefore = std::exchange(actorCount, 0);
    size_t pointCount = 0;
    for (auto* solid : world->Solids()) {
        if (solid->rest == Solid::Rest::Still) continue;
        if (actorCount == actors.size()) actors.emplace_back();
        Actor& actor = actors[actorCount++];
        // Copies only the Look. Slots go by position in the list, so when somebody leaves, those
        // behind are compared with another id and drawn anew.
        const Look before = actor;
        actor.solid = solid;
        actor.id = solid->Renderer().InstanceId();
        actor.changes = solid->Changes();
        actor.isSeen = sieve.Sees(solid->Center(), solid->Radius()) && !IsAroundEye(*solid);
        actor.level = 0;
        if (solid->HasBones()) {
            float distance = camera.IsOrthographic() ? 1 : std::max(0.3f, Distance(solid->Center(), eye));
            float height = 1.7f * perUnit / distance;
            while (actor.level < MeshDetail::Levels - 1 && height < LevelHeights[actor.level]) actor.level++;
            if (actor.level > 0 && actor.Detail(0).HasShapes()) actor.level--; // everybody looks at faces
        }
        // Part of the Look: when somebody earlier takes more or fewer points, this range shifts
        // and the actor counts as changed.
        actor.firstPoint = static_cast<uint32_t>(pointCount);
        if (actor.isSeen) pointCount += actor.Detail(actor.level).Count();

        // Tested apart from isSeen, with a wider ball, so that somebody outside the picture or
        // around the eye can still throw a shadow into it.
        bool mayThrow = solid->Renderer().CastsShadow() && sieve.Sees(solid->Center(), solid->Radius() * ShadowReach);
        actor.floor = mayThrow ? world->Room().FloorBelow(solid->Center()) : nullptr;
        actor.firstShadowPoint = static_cast<uint32_t>(pointCount);
        if (actor.floor) pointCount += actor.Detail(actor.ShadowLevel()).Count();
        actor.hasChanged = isOtherView || actor != before;
        if (actor.hasChanged) changed |= BitOf(actorCount - 1);
    }
    // Slots that became free count as changed, since their actors vanished. Emptying the Look
    // matters too: somebody who came back unchanged would otherwise pass as drawn, though their
    // points may be overwritten.
    for (size_t i = actorCount; i < countBefore; i++) {
        changed |= BitOf(i);
        static_cast<Look&>(actors[i]) = {};
    }
    return pointCount;
}

// On all threads

void SolidView::Draw(Actor& actor, const Sieve& sieve) {
    actor.plain.clear();
    actor.otherCount = 0;
    Solid& solid = *actor.solid;
    // Comes before the test of isSeen, as unseen actors may throw shadows. Only places are
    // written, because the shadow program reads nothing else.
    if (actor.floor) {
        auto& places = solid.Pose(actor.ShadowLevel());
        for (size_t i = 0; i < places.x.size(); i++)
            points[actor.firstShadowPoint + i].at = {places.x[i], places.y[i], places.z[i]};
    }
    if (!actor.isSeen) return;
    auto& detail = actor.Detail(actor.level);
    auto& places = solid.Pose(actor.level);
    size_t count = detail.Count();
    actor.colors.resize(count);
    if (world->Light().lampCount > 0)
        for (size_t i = 0; i < count; i++)
            places.sun[i] = world->Room().Sun().At({places.x[i], places.y[i], places.z[i]});
    for (size_t p = 0; p < detail.Parts().size(); p++) {
        auto& part = detail.Parts()[p];
        auto& look = solid.Looks()[p];
        Shade(world->Light(), look.matter, detail.Colors(), places, part.firstPoint, part.pointCount, &eye,
              actor.colors.data() + part.firstPoint);
        // Rounds to the nearest step: 0.5 becomes 128 and 1 becomes 255.
        auto alpha = static_cast<uint8_t>(look.alpha * 255 + 0.5f);
        for (uint32_t i = part.firstPoint; i < part.firstPoint + part.pointCount; i++) {
            DrawnPoint& point = points[actor.firstPoint + i];
            point.at = {places.x[i], places.y[i], places.z[i]};
            point.color = actor.colors[i];
            point.color.a = alpha;
            point.uv = detail.Uvs()[i];
            point.edge = 0;
        }
        auto triangles = std::span(detail.Indices()).subspan(part.firstIndex, part.indexCount);
        // A detail's indices count from its own first point, so firstPoint goes along to make them
        // fit the shared list. Plain parts of all actors can later be drawn in one batch; others
        // need a list for each look.
        sieve.Sift({places.x.data(), places.y.data(), places.z.data(), count}, triangles, 0, actor.firstPoint,
                   solid.IsMirrored(), look.IsPlain() ? actor.plain : actor.Other(look));
    }
}

void SolidView::Sift(size_t index, const Sieve& sieve) {
    auto& room = world->Room();
    auto& cluster = room.Clusters()[index];
    auto& found = clusters[index];
    // Cleared before the tests, so that a cluster that is absent or out of view leaves an empty
    // list, which AddRoom skips.
    found.clear();
    if (!world->IsThere(cluster) || !sieve.Sees(cluster.center, cluster.radius)) return;
    auto& places = room.Places();
    uint32_t first = cluster.firstPoint;
    // The places start at the cluster's first point while the indices count through the whole
    // room, so first goes along. Nothing is added for the result, as still points aren't in the
    // list of moving ones.
    sieve.Sift({&places.x[first], &places.y[first], &places.z[first], cluster.pointCount},
               std::span(room.Indices()).subspan(cluster.firstIndex, cluster.indexCount), first, 0, false, found);
}

// One list for all

void SolidView::Add(Batch batch, const std::vector<uint32_t>& found) {
    // Needs a look, so batches without one are added elsewhere. See-through goes before still:
    // such parts of the room are sorted among people and sprites.
    if (found.empty()) return;
    batch.first = indices.size();
    batch.count = found.size();
    indices.insert(indices.end(), found.begin(), found.end());
    auto& list = batch.look->isSeeThrough ? seeThrough : batch.isStill ? still : moving;
    list.push_back(batch);
}

void SolidView::AddActors() {
    Batch plain;
    for (size_t i = 0; i < actorCount; i++) {
        // One batch holds the plain triangles of everybody, so the owners are what tells them
        // apart. Actors 1 and 64 share a bit, since bits repeat after 63.
        SetOwner(BitOf(i));
        indices.insert(indices.end(), actors[i].plain.begin(), actors[i].plain.end());
    }
    // The batch starts at index 0, so this method must be the first to fill the list.
    plain.count = indices.size();
    if (plain.count > 0) moving.push_back(plain);
    for (size_t i = 0; i < actorCount; i++)
        for (size_t k = 0; k < actors[i].otherCount; k++) {
            auto& other = actors[i].others[k];
            Batch batch;
            batch.look = other.look;
            batch.distance = Distance(actors[i].solid->Center(), eye);
            SetOwner(BitOf(i));
            Add(batch, other.indices);
        }
    // What follows belongs to the room, so nobody's change touches it.
    SetOwner(0);
}

void SolidView::AddRoom(bool withRoom) {
    auto& all = world->Room().Clusters();
    if (withRoom) {
        order.clear();
        // Sorted by the near side of each ball: a cluster 10 away with radius 4 counts as 6.
        // Without the room, the order from the last pass stays.
        for (uint32_t i = 0; i < all.size(); i++)
            if (!clusters[i].empty()) order.emplace_back(Distance(all[i].center, eye) - all[i].radius, i);
        std::ranges::sort(order);
        // At most two batches for all clusters without a look, each from near to far, as the light
        // picture needs a program of its own.
        for (bool isMapped : {false, true}) {
            Batch batch;
            batch.isStill = true;
            batch.isMapped = isMapped;
            batch.first = indices.size();
            for (auto& [distance, i] : order)
                if (!all[i].look && all[i].isMapped == isMapped)
                    indices.insert(indices.end(), clusters[i].begin(), clusters[i].end());
            batch.count = indices.size() - batch.first;
            if (batch.count > 0) still.push_back(batch);
        }
    }
    for (auto& [distance, i] : order) {
        if (!all[i].look || (!withRoom && !all[i].look->isSeeThrough)) continue;
        Batch batch;
        batch.look = all[i].look;
        batch.isStill = true;
        // Adds the radius back, so that 6 becomes 10 again and compares with the distances of
        // actors and sprites, which go to their middle.
        batch.distance = distance + all[i].radius;
        Add(batch, clusters[i]);
    }
}

void SolidView::AddSprites() {
    SetOwner(AllSprites);
    changed |= AllSprites; // some may have, or are no longer there
    for (auto& seen : world->Sprites()) {
        auto& sprite = *seen.sprite;
        auto& rect = sprite.Rect();
        auto& bitmap = sprite.Content()->bitmap;
        Vector2 whole{static_cast<float>(bitmap.width), static_cast<float>(bitmap.height)};
        auto first = static_cast<uint32_t>(points.size());
        for (Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            auto& point = points.emplace_back();
            // From pixels to units around the pivot: 200 pixels at 100 per unit with the pivot at
            // 0.5 reach from -1 to 1.
            point.at = seen.place.Point((corner - sprite.Pivot()) * rect.Size() / sprite.PixelsPerUnit());
            point.color = seen.color;
            // The rect is in pixels of the whole bitmap: one that starts at 64 and is 64 wide, in
            // a bitmap of 256, gives 0.25 to 0.5.
            point.uv = (rect.Min() + corner * rect.Size()) / whole;
        }
        Batch batch;
        batch.sprite = &seen;
        batch.first = indices.size();
        batch.count = 6;
        batch.distance = Distance(seen.place.Position(), eye);
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
        // Added directly, because Add would read the look, which a sprite doesn't have.
        seeThrough.push_back(batch);
    }
}

void SolidView::AddShadows() {
    shadows.clear();
    for (auto& floor : world->Room().Floors()) {
        size_t first = indices.size();
        // Goes through all actors for each floor, so that the triangles on one floor lie together
        // and make one entry. They aren't sifted: what faces away from the eye can still stop the
        // sun.
        for (size_t i = 0; i < actorCount; i++) {
            Actor& actor = actors[i];
            if (actor.floor != &floor) continue;
            SetOwner(BitOf(i));
            auto& detail = actor.Detail(actor.ShadowLevel());
            for (size_t p = 0; p < detail.Parts().size(); p++) {
                if (actor.solid->Looks()[p].isSeeThrough) continue;
                auto& part = detail.Parts()[p];
                for (uint32_t k = part.firstIndex; k < part.firstIndex + part.indexCount; k++)
                    indices.push_back(actor.firstShadowPoint + detail.Indices()[k]);
            }
        }
        if (indices.size() > first) shadows.push_back({&floor, first, indices.size() - first});
    }
}

/// A ball above a floor takes light from it: the closer, the more, and the narrower.
void SolidView::AddTouches() {
    touches.first = indices.size();
    for (size_t i = 0; i < actorCount; i++) {
        Actor& actor = actors[i];
        if (!actor.floor || !actor.solid->HasBones()) continue;
        SetOwner(BitOf(i));
        for (auto& limb : actor.Detail(actor.ShadowLevel()).Limbs()) {
            Vector3 center = actor.solid->Places()[limb.bone].Point(limb.center);
            // The minimum avoids a division by zero and holds for limbs below the floor. A radius
            // of 0.05 at height 0.1 gives part 0.5, dark 0.05 and wide 0.3; at height 0.05, dark
            // would be 0.8 and is cut to 0.5. Beyond about 2.2 radii nothing is left.
            float height = std::max(center.y - actor.floor->height, 0.04f), part = limb.radius / height;
            float dark = std::min(part * part - 0.2f, 0.5f), wide = (limb.radius + height) * 2;
            if (dark <= 0) continue;
            auto first = static_cast<uint32_t>(points.size());
            for (Vector2 corner : {Vector2{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
                auto& point = points.emplace_back();
                // Slightly above the shadows, which their shader lifts by 0.006, so that the two
                // don't fight for depth.
                point.at = {center.x + corner.x * wide, actor.floor->height + 0.007f, center.z + corner.y * wide};
                point.color = {0, 0, 0, static_cast<uint8_t>(dark * 255)};
                // Runs from -1 to 1, so the shader gets the distance from the middle straight from
                // it.
                point.uv = corner;
            }
            for (uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
        }
    }
    touches.count = indices.size() - touches.first;
}

}
