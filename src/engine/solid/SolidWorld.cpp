#include "engine/solid/SolidWorld.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/time/Clock.h"

namespace merivo {

/// So long nothing else must have left its place before wrong shadows are put right: what goes together costs one new
/// room, and nobody sees the shadow of what is gone. What goes on moving has one of its own.
constexpr double RestBeforeBuild = 0.1;
/// So many new points are a room that came, not a thing in it.
constexpr size_t RoomPoints = 3000;

/// All new ones at once: they share the work.
void SolidWorld::PrepareMeshes() {
    std::vector<Mesh*> meshes;
    for (auto* renderer : MeshRenderer::Shown())
        if (auto& mesh = renderer->GetMesh(); mesh && !mesh->prepared) meshes.push_back(mesh.Get());
    if (meshes.empty()) return;
    std::ranges::sort(meshes);
    meshes.erase(std::unique(meshes.begin(), meshes.end()), meshes.end());
    MeshDetail::Prepare(meshes);
}

/// Of any camera. Shadows reach farther than what throws them.
bool SolidWorld::IsInSight(Vector3 center, float radius) const {
    return std::ranges::any_of(Camera::All(), [&](auto& camera) {
        return IsHere(*camera) && std::ranges::none_of(camera->Planes(), [&](auto& plane) {
                   return plane.DistanceTo(center) < -2 * radius;
               });
    });
}

/// People always stir a little. It takes a picture only once that can be seen.
bool SolidWorld::HasStirred(const Solid& solid) const {
    // While the learner only looks, as many pictures as in a film will do, and half of them for those in the back. What
    // is quicker than gestures is seen at once.
    constexpr float Pixels = 1.5f, QuickPixels = 12;
    constexpr double Pause = 0.03, PauseInTheBack = 0.06;
    const double passed = eyes == eyesBefore ? Clock::UnscaledTime() - solid.FollowedAt() : INFINITY;
    return solid.HasBones() && std::ranges::any_of(Camera::All(), [&](auto& camera) {
               if (!IsHere(*camera)) return false;
               // Its centre is that of the last picture: who has left since then must not be seen there any more. A
               // shadow reaches farther than its body.
               auto isBeyond = [&, place = solid.Renderer().Host().Position()](auto& plane) {
                   return std::max(plane.DistanceTo(place), plane.DistanceTo(solid.Center())) < -2 * solid.Radius();
               };
               if (std::ranges::any_of(camera->Planes(), isBeyond)) return false;
               float height = camera->IsOrthographic() ? camera->OrthographicSize()
                                                       : Distance(camera->Host().Position(), solid.Center()) *
                                                             std::tan(camera->FieldOfView() / 360 * Pi);
               const bool isNear = height < 0.85f; // taller than the picture
               const bool mustRest = passed < (isNear ? Pause : PauseInTheBack);
               return solid.HasStirred((mustRest ? QuickPixels : Pixels) * 2 * height / camera->PixelSize().y);
           });
}

/// All meshes of a person move together, or the face would leave the head.
void SolidWorld::FindWhoStirs() {
    eyes.swap(eyesBefore);
    eyes.clear();
    for (auto& camera : Camera::All()) eyes.push_back(camera->Projection());
    stirring.clear();
    for (auto* renderer : MeshRenderer::Shown()) {
        auto* person = renderer->Host().Parent();
        if (IsHere(*renderer) && !std::ranges::count(stirring, person) && HasStirred(Solid::Of(*renderer)))
            stirring.push_back(person);
    }
}

bool SolidWorld::FollowSolids() {
    PrepareMeshes();
    FindWhoStirs();
    bool hasChanged = false, wasStill = false;
    size_t newPoints = 0;
    look++;
    solids.swap(solidsBefore);
    solids.clear();
    for (auto* renderer : MeshRenderer::Shown()) {
        if (!IsHere(*renderer)) continue;
        Solid& solid = Solid::Of(*renderer);
        bool isStill = solid.rest == Solid::Rest::Still;
        const Vector3 center = solid.Center();
        if (solid.Follow(std::ranges::count(stirring, renderer->Host().Parent()) > 0))
            hasChanged = hasChanged || IsInSight(center, solid.Radius()) || IsInSight(solid.Center(), solid.Radius());
        if (!solid.Details()) continue;
        if (stage) solid.rest = Solid::Rest::Changing;
        solid.shownAt = look;
        solids.push_back(&solid);
        if (solid.rest == Solid::Rest::New && !solid.HasBones()) newPoints += (*solid.Details())[0]->Count();
        wasStill |= isStill && solid.rest != Solid::Rest::Still;
        if (std::exchange(solid.hasMoved, false)) {
            areShadowsWrong |= renderer->CastsShadow();
            lastMove = Clock::UnscaledTime();
        }
    }
    isRoomStale |= newPoints > RoomPoints;
    if (solids != solidsBefore) {
        hasChanged = wasStill = true;
        for (auto& cluster : room.Clusters())
            areShadowsWrong |= cluster.solid->rest == Solid::Rest::Still && cluster.solid->shownAt != look;
    }
    stillVersion += wasStill;
    return hasChanged;
}

bool SolidWorld::FollowSprites() {
    sprites.swap(spritesBefore);
    sprites.clear();
    for (auto* renderer : SpriteRenderer::Shown()) {
        auto& sprite = renderer->GetSprite();
        if (!sprite.Get() || !sprite->Content() || !IsHere(*renderer)) continue;
        const Matrix place = renderer->Host().WorldMatrix();
        const Vector2 size = sprite->Rect().Size() / sprite->PixelsPerUnit();
        const float reach =
            std::max(place.Direction({size.x, 0, 0}).Length(), place.Direction({0, size.y, 0}).Length());
        if (IsInSight(place.Position(), reach)) sprites.push_back({sprite.Get(), renderer->GetColor(), place});
    }
    return sprites != spritesBefore;
}

/// Those of cameras and videos change all the time.
bool SolidWorld::FollowPictures() {
    int sum = 0;
    for (auto* solid : solids)
        for (auto& part : solid->Looks())
            if (part.picture) sum += part.picture->version;
    for (auto& sprite : sprites) sum += sprite.sprite->Content()->version;
    if (std::exchange(pictureVersions, sum) == sum) return false;
    stillVersion++;
    return true;
}

void SolidWorld::Follow() {
    bool hasChanged = FollowSolids() | FollowSprites();
    hasChanged |= FollowPictures();
    auto lightNow = Illumination::Present(stage);
    if (!(light == lightNow)) {
        light = lightNow;
        hasChanged = isRoomStale = true;
    }
    if (hasChanged) version++;
    if (areShadowsWrong && Clock::UnscaledTime() - lastMove > RestBeforeBuild) isRoomStale = true;
}

void SolidWorld::BuildRoom(double seconds) {
    std::vector<Solid*> still;
    std::vector<std::shared_ptr<void>> keptNow;
    unsigned changes = 0;
    for (auto* solid : solids)
        if (solid->rest != Solid::Rest::Changing && !solid->HasBones()) {
            still.push_back(solid);
            keptNow.push_back(solid->Renderer().drawn);
            changes += solid->Changes();
        }
    if (!next.builder || next.solids != keptNow || next.changes != changes || !(next.light == light)) {
        next = {StillRoom::Begin(still, light), std::move(keptNow), changes, light};
        return; // a frame that brought something new has done enough
    }
    if (!room.TakeFrom(*next.builder, seconds)) return;
    // What was hidden meanwhile is no longer in the room, and would else be drawn by nobody when it comes back.
    for (auto& solid : kept)
        if (auto& rest = static_cast<Solid*>(solid.get())->rest; rest == Solid::Rest::Still) rest = Solid::Rest::New;
    for (auto* solid : still) solid->rest = Solid::Rest::Still;
    kept = std::move(next.solids);
    roomLight = next.light;
    next = {};
    isRoomStale = areShadowsWrong = false;
    version++;
    stillVersion++;
    roomVersion++;
}

}
