#include "engine/solid/SolidWorld.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/time/Clock.h"

namespace merivo {

/// So long things must have stood still before wrong shadows are put right; people may go on.
constexpr double RestBeforeBuild = 0.5;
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

/// People always stir a little. It takes a picture only once that can be seen.
bool SolidWorld::HasStirred(const Solid& solid) const {
    constexpr float Pixels = 1.5f;
    return solid.HasBones() && std::ranges::any_of(Camera::All(), [&](auto& camera) {
               if (!IsHere(*camera)) return false;
               // Its centre is that of the last picture, and a shadow reaches farther than its body.
               auto isBeyond = [&, place = solid.Renderer().Host().Position()](auto& plane) {
                   return plane.DistanceTo(place) < -2 * solid.Radius();
               };
               if (std::ranges::any_of(camera->Planes(), isBeyond)) return false;
               float height = camera->IsOrthographic() ? camera->OrthographicSize()
                                                       : Distance(camera->Host().Position(), solid.Center()) *
                                                             std::tan(camera->FieldOfView() / 360 * Pi);
               return solid.HasStirred(Pixels * 2 * height / camera->PixelSize().y);
           });
}

bool SolidWorld::FollowSolids() {
    PrepareMeshes();
    const bool stirs = std::ranges::any_of(MeshRenderer::Shown(), [this](auto* renderer) {
        return IsHere(*renderer) && HasStirred(Solid::Of(*renderer));
    });
    bool hasChanged = false, wasStill = false;
    size_t newPoints = 0;
    look++;
    solids.swap(solidsBefore);
    solids.clear();
    for (auto* renderer : MeshRenderer::Shown()) {
        if (!IsHere(*renderer)) continue;
        Solid& solid = Solid::Of(*renderer);
        bool isStill = solid.rest == Solid::Rest::Still;
        if (solid.Follow(stirs)) {
            hasChanged = true;
            if (!solid.HasBones()) lastMove = Clock::UnscaledTime();
        }
        if (!solid.Details()) continue;
        if (stage) solid.rest = Solid::Rest::Changing;
        solid.shownAt = look;
        solids.push_back(&solid);
        if (solid.rest == Solid::Rest::New && !solid.HasBones()) newPoints += (*solid.Details())[0]->Count();
        wasStill |= isStill && solid.rest != Solid::Rest::Still;
        areShadowsWrong |= std::exchange(solid.hasMoved, false) && renderer->CastsShadow();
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
    for (auto* renderer : SpriteRenderer::Shown())
        if (auto& sprite = renderer->GetSprite(); sprite.Get() && sprite->Content() && IsHere(*renderer))
            sprites.push_back({sprite.Get(), renderer->GetColor(), renderer->Host().WorldMatrix()});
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

void SolidWorld::BuildRoom() {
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
    if (!room.TakeFrom(*next.builder)) return;
    for (auto* solid : still) solid->rest = Solid::Rest::Still;
    kept = std::move(next.solids);
    next = {};
    isRoomStale = areShadowsWrong = false;
    version++;
    stillVersion++;
    roomVersion++;
}

}
