/*
 * Gathers the bones that a controller's clips move and poses them from weighted layers. The
 * constructor matches tracks to bones by name and keeps the numbers, so later frames need no
 * search. Pose starts at rest, sums the playing clips of a layer with Add, and mixes the result
 * over the lower layers with Lay. The root's travel and heading are left out of the pose; RootStep
 * returns them instead, for moving the body itself.
 */
#include "engine/animation/Skeleton.h"

#include "engine/animation/BodyJoints.h"

namespace merivo {

namespace {

/// The turn about the upright axis that is in a rotation.
Quaternion UprightPart(const Quaternion& rotation) { return Quaternion{0, rotation.y, 0, rotation.w}.Normalized(); }

float Degrees(const Quaternion& upright) {
    // Doubling the half angle can give up to 360 either way, so 350 is brought back to -10. A
    // quaternion and its negative thus give the same short turn.
    float degrees = 2 * ToDegrees(std::atan2(upright.y, upright.w));
    return degrees > 180 ? degrees - 360 : degrees < -180 ? degrees + 360 : degrees;
}

void AddTo(Quaternion& sum, const Quaternion& value, float weight) {
    // A quaternion and its negative are the same rotation, but added together they would cancel
    // out. The sum isn't of unit length; callers normalize it.
    if (sum.x * value.x + sum.y * value.y + sum.z * value.z + sum.w * value.w < 0) weight = -weight;
    sum = {sum.x + value.x * weight, sum.y + value.y * weight, sum.z + value.z * weight, sum.w + value.w * weight};
}

}

Skeleton::Skeleton(const SceneObject& body, Ref<AnimatorController> given) : controller(std::move(given)) {
    if (!controller->root.empty()) root = FindBone(body, controller->root);
    for (auto& clip : controller->PlayedClips()) {
        auto& numbers = bonesOf.emplace_back();
        rootTracks.push_back(-1);
        for (auto& track : clip->tracks) {
            int number = FindBone(body, track.bone);
            // Missing bones are recorded too, which keeps these numbers parallel to the clip's
            // tracks.
            numbers.push_back(number);
            if (number < 0) continue;
            if (number == root) rootTracks.back() = static_cast<int>(numbers.size()) - 1;
            // Taken after FindBone, which may grow the vector and move its elements.
            Bone& bone = bones[number];
            // Pose writes back just the parts that some clip has keys for, so it leaves a bone's
            // scale alone if no clip scales it.
            bone.isMoved |= !track.positions.IsEmpty();
            bone.isTurned |= !track.rotations.IsEmpty();
            bone.isScaled |= !track.scales.IsEmpty();
        }
    }
    // Has to follow the loop over the clips: a mask has one entry for each bone known by now, and
    // Lay indexes it by bone.
    for (auto& layer : controller->layers) masks.push_back(MaskFor(layer));
}

int Skeleton::FindBone(const SceneObject& body, const std::string& name) {
    auto known = std::ranges::find(bones, name, &Bone::name);
    if (known != bones.end()) return static_cast<int>(known - bones.begin());
    auto object = FindJoint(body, name);
    if (!object) return -1;
    Bone bone;
    bone.object = object;
    bone.name = name;
    // The pose at this moment becomes the rest pose, so the body should not be animated yet when
    // the skeleton is built.
    bone.rest = {object->LocalPosition(), object->LocalScale(), object->LocalRotation()};
    bones.push_back(std::move(bone));
    return static_cast<int>(bones.size()) - 1;
}

std::vector<uint8_t> Skeleton::MaskFor(const AnimatorController::Layer& layer) const {
    std::vector<uint8_t> mask;
    for (auto& bone : bones) {
        // A layer that names no bones moves them all. Otherwise a bone belongs to it if it or
        // anything above it is named, so naming a shoulder takes in the whole arm.
        bool isIn = layer.bones.empty();
        for (auto* above = bone.object.Get(); above && !isIn; above = above->Parent())
            isIn = std::ranges::find(layer.bones, above->Name()) != layer.bones.end();
        mask.push_back(isIn);
    }
    return mask;
}

void Skeleton::Pose(const std::vector<LayerPlayback>& layers, const std::vector<float>& weights) {
    for (auto& bone : bones) bone.pose = bone.rest;
    for (size_t i = 0; i < layers.size(); i++) {
        // Weights and masks are matched to layers by index, so all three must be in the
        // controller's order.
        if (weights[i] <= 0) continue;
        for (auto& bone : bones) {
            bone.position = bone.scale = {};
            // An empty sum, not the identity, which would pull every average toward no rotation.
            bone.rotation = {0, 0, 0, 0};
            bone.positionWeight = bone.rotationWeight = bone.scaleWeight = 0;
        }
        // States without a clip add nothing. Their share stays uncovered and what lies below shows
        // through.
        for (auto& playing : layers[i].All())
            if (playing.state->clipNumber >= 0) Add(playing);
        Lay(weights[i], masks[i]);
    }
    for (auto& bone : bones) {
        if (!bone.object) continue;
        if (bone.isMoved) bone.object->SetLocalPosition(bone.pose.position);
        if (bone.isTurned) bone.object->SetLocalRotation(bone.pose.rotation);
        if (bone.isScaled) bone.object->SetLocalScale(bone.pose.scale);
    }
}

void Skeleton::Add(const LayerPlayback::Playing& playing) {
    auto& tracks = controller->PlayedClips()[playing.state->clipNumber]->tracks;
    auto& numbers = bonesOf[playing.state->clipNumber];
    float weight = playing.weight, time = playing.time;
    for (size_t i = 0; i < tracks.size(); i++) {
        if (numbers[i] < 0) continue;
        auto& track = tracks[i];
        Bone& bone = bones[numbers[i]];
        if (!track.positions.IsEmpty()) {
            Vector3 position = track.positions.At(time);
            // The way along the ground is the body's own.
            if (numbers[i] == root) position = {bone.rest.position.x, position.y, bone.rest.position.z};
            bone.position += position * weight;
            bone.positionWeight += weight;
        }
        if (!track.rotations.IsEmpty()) {
            Quaternion rotation = track.rotations.At(time);
            // Takes the heading off and keeps the lean. RootStep reports the heading's change, so
            // leaving it in would turn the body twice.
            if (numbers[i] == root) rotation = UprightPart(rotation).Inverse() * rotation;
            AddTo(bone.rotation, rotation, weight);
            bone.rotationWeight += weight;
        }
        if (!track.scales.IsEmpty()) {
            bone.scale += track.scales.At(time) * weight;
            bone.scaleWeight += weight;
        }
    }
}

void Skeleton::Lay(float weight, const std::vector<uint8_t>& mask) {
    for (size_t i = 0; i < bones.size(); i++) {
        if (!mask[i]) continue;
        Bone& bone = bones[i];
        // The sums are divided by their own weight first, and the missing weight then lowers the
        // mix. If just one clip of a blend, at weight 0.3, moves a bone in a layer of weight 1,
        // the bone goes 30% of the way to that clip's full value.
        auto share = [&](float covered) { return weight * std::min(covered, 1.0f); };
        if (bone.positionWeight > 0)
            bone.pose.position =
                Lerp(bone.pose.position, bone.position / bone.positionWeight, share(bone.positionWeight));
        if (bone.scaleWeight > 0)
            bone.pose.scale = Lerp(bone.pose.scale, bone.scale / bone.scaleWeight, share(bone.scaleWeight));
        if (bone.rotationWeight > 0) {
            float covered = share(bone.rotationWeight);
            Quaternion rotation = bone.rotation.Normalized();
            if (covered < 0.9999f) {
                Quaternion mixed = bone.pose.rotation;
                // Scaled by hand because the old pose is the first term of the sum; AddTo then
                // picks the sign of the new one to match.
                mixed = {mixed.x * (1 - covered), mixed.y * (1 - covered), mixed.z * (1 - covered),
                         mixed.w * (1 - covered)};
                AddTo(mixed, rotation, covered);
                rotation = mixed.Normalized();
            }
            bone.pose.rotation = rotation;
        }
    }
}

float Skeleton::StepSize() const {
    if (root < 0 || !bones[root].object || !bones[root].object->Parent()) return 1;
    // The parent's scale decides: below a parent scaled to 2, a step of the clip is twice as long
    // in the world.
    return bones[root].object->Parent()->WorldMatrix().Direction({0, 0, 1}).Length();
}

Skeleton::Step Skeleton::RootStep(const LayerPlayback& layer) const {
    Step step;
    auto* above = root >= 0 && bones[root].object ? bones[root].object->Parent() : nullptr;
    if (!above) return step;
    Vector3 way;
    for (auto& playing : layer.All()) {
        int clip = playing.state->clipNumber;
        if (clip < 0 || rootTracks[clip] < 0) continue;
        auto& played = *controller->PlayedClips()[clip];
        auto& track = played.tracks[rootTracks[clip]];
        auto turnAt = [&](float time) {
            return track.rotations.IsEmpty() ? Quaternion() : UprightPart(track.rotations.At(time));
        };
        auto add = [&](float from, float to, float rounds) {
            // The way is turned back by the heading at the start of the stretch, because the body
            // carries that heading itself. Otherwise a clip that turns while it walks would send
            // the body off sideways.
            Quaternion before = turnAt(from);
            step.turn += Degrees(turnAt(to) * before.Inverse()) * playing.weight * rounds;
            if (track.positions.IsEmpty()) return;
            Vector3 moved = track.positions.At(to) - track.positions.At(from);
            way += before.Inverse() * Vector3(moved.x, 0, moved.z) * (playing.weight * rounds);
        };
        // A clip that wrapped is added in pieces. With length 1, from 0.8 to 0.3 in 2 rounds,
        // these are 0.8 to 1, one whole round and 0 to 0.3, together 1.5; a plain difference would
        // run backward by 0.5.
        if (playing.rounds == 0) {
            add(playing.before, playing.time, 1);
        } else {
            add(playing.before, played.length, 1);
            if (playing.rounds > 1) add(0, played.length, static_cast<float>(playing.rounds - 1));
            add(0, playing.time, 1);
        }
    }
    step.way = above->WorldMatrix().Direction(way);
    return step;
}

}
