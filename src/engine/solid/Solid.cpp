/*
 * Compares a renderer with what was noted of it at the last call and keeps the numbers that
 * drawing needs. `Follow` looks at the mesh, the materials, the places and the shape weights, and
 * raises `changes` when one of them differs. `FollowPlaces` and `FollowShape` raise versions of
 * their own. `Pose` compares those with the versions stored for each level of detail, so points
 * are computed only when they are asked for and out of date.
 */
#include "engine/solid/Solid.h"

#include "engine/drawing/Picture.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/time/Clock.h"

namespace merivo {

PartLook::PartLook(const Material* material) : matter(material) {
    if (!material) return;
    alpha = material->GetColor().a;
    isSeeThrough = material->GetSurface().isSeeThrough;
    picture = material->Content();
}

Solid& Solid::Of(MeshRenderer& renderer) {
    // Made at the first call and kept by the renderer itself, so later calls find the same state.
    if (!renderer.drawn) renderer.drawn = std::make_shared<Solid>(renderer);
    return *static_cast<Solid*>(renderer.drawn.get());
}

/// Beside the joint, since eyes only turn.
static Vector3 MarkOf(const Ref<SceneObject>& bone) {
    return bone.Get() ? bone->WorldMatrix().Point({0.01f, 0.01f, 0.01f}) : Vector3();
}

bool Solid::HasStirred(float unseen) const {
    if (!hasBones) return false;
    // The cast holds because `FollowPlaces` sets `hasBones` only for a `SkinnedMesh`.
    auto& skinned = static_cast<const SkinnedMesh&>(renderer);
    constexpr float Reach = 0.01f / 100; // of a face's shapes, for each unit of their weight
    return !std::ranges::equal(marks, skinned.Bones(),
                               [&](Vector3 mark, auto& bone) { return Distance(mark, MarkOf(bone)) < unseen; }) ||
           !std::ranges::equal(weights, skinned.Weights(),
                               [&](float a, float b) { return std::abs(a - b) * Reach < unseen; });
}

bool Solid::Follow(bool stirs) {
    const Mesh* now = renderer.GetMesh() ? renderer.GetMesh().Get() : nullptr;
    // A mesh without `prepared` counts as another one even at the same address, so its details are
    // fetched again.
    bool isOther = now != mesh || (now && !now->prepared);
    if (isOther) {
        mesh = now;
        details = now ? &MeshDetail::Of(*renderer.GetMesh()) : nullptr;
        looks.clear();
        materials.clear();
        posed = {};
    }
    if (!mesh) return isOther;
    // Only things with bones can be held back. `hasBones` still comes from the last `FollowPlaces`
    // here, so a new mesh is followed in any case.
    stirs |= isOther || !hasBones;
    if (stirs) followedAt = Clock::UnscaledTime();
    // All three are stored before they are tested, so that a change in one doesn't keep the others
    // from being noted.
    bool looksOther = FollowMaterials(), isMoved = stirs && FollowPlaces(), isReshaped = stirs && FollowShape();
    if (!(isOther || looksOther || isMoved || isReshaped)) return false;
    changes++;
    // Things are also put in their places when they come, but not again and again.
    constexpr unsigned changesOfNewOnes = 4;
    // Has to come before `rest` is altered below. New colours alone end the stillness too, but
    // leave `hasMoved` as it is, since the shadow stays right.
    hasMoved |= rest == Rest::Still && (isOther || isMoved);
    if (rest == Rest::Still || changes > changesOfNewOnes) rest = Rest::Changing;
    return true;
}

bool Solid::FollowMaterials() {
    auto& now = renderer.SharedMaterials();
    size_t count = mesh->Parts().size();
    auto version = [&](size_t part) {
        const Material* material = part < now.size() && now[part] ? now[part].Get() : nullptr;
        return std::pair(material, material ? material->Version() : 0);
    };
    // `materials` and `looks` are filled together, so equal counts also keep `materials[i]` in
    // range.
    bool isSame = looks.size() == count;
    for (size_t i = 0; isSame && i < count; i++) isSame = materials[i] == version(i);
    if (isSame) return false;
    materials.clear();
    looks.clear();
    for (size_t i = 0; i < count; i++) {
        materials.push_back(version(i));
        looks.emplace_back(materials.back().first);
    }
    return true;
}

bool Solid::FollowPlaces() {
    auto* skinned = dynamic_cast<const SkinnedMesh*>(&renderer);
    auto& restPlaces = mesh->RestPlaces();
    hasBones = skinned && !restPlaces.empty() && !mesh->Influences().empty();
    // The old places are kept for the comparison below, and the two lists take turns with their
    // memory.
    places.swap(before);
    places.clear();
    marks.clear();
    if (hasBones) {
        auto& bones = skinned->Bones();
        std::ranges::transform(bones, std::back_inserter(marks), MarkOf);
        for (size_t i = 0; i < restPlaces.size(); i++)
            places.push_back(i < bones.size() && bones[i].Get() ? bones[i]->WorldMatrix() * restPlaces[i]
                                                                : renderer.Host().WorldMatrix());
    } else {
        places.push_back(renderer.Host().WorldMatrix());
    }
    if (places == before) return false;
    placeVersion++;
    auto& m = places.front().m;
    Vector3 right{m[0][0], m[0][1], m[0][2]}, up{m[1][0], m[1][1], m[1][2]}, forward{m[2][0], m[2][1], m[2][2]};
    // An odd number of flipped axes makes this negative: a scale of (-1, 1, 1) gives -1, while two
    // flips give 1 again.
    isMirrored = Dot(Cross(right, up), forward) < 0;
    center = places.front().Point(mesh->Bounds().center);
    // Limbs reach out of the box that they had at rest.
    radius = mesh->Bounds().extents.Length() * std::max({right.Length(), up.Length(), forward.Length()}) *
             (hasBones ? 1.4f : 1);
    return true;
}

bool Solid::FollowShape() {
    auto* skinned = dynamic_cast<const SkinnedMesh*>(&renderer);
    if (!skinned || weights == skinned->Weights()) return false;
    weights = skinned->Weights();
    shapeVersion++;
    return true;
}

PointLists& Solid::Pose(int level) {
    auto& detail = *(*details)[level];
    // These are references into `posed`, so the versions written below are remembered. They start
    // at 0 and those of the `Solid` at 1, so the first call for a level always computes its
    // points.
    auto& [shape, points, formed, placed] = posed[level];
    bool isFormed = formed == shapeVersion;
    if (!isFormed && detail.HasShapes()) detail.Form(weights, shape);
    // Movement alone uses the formed shape again; new weights need both steps.
    if (!isFormed || placed != placeVersion) detail.Pose(detail.HasShapes() ? shape : detail.Rest(), places, points);
    formed = shapeVersion;
    placed = placeVersion;
    return points;
}

}
