/*
 * Moves a prop between its default and its active state by tweens, delayed steps and direct
 * switches. Move first drops what is left of the previous move, then starts a tween for each
 * property in use and for each blend shape. Colliders and some meshes change later, through Later,
 * while obstacles and particles change at once. Whatever is still to come is held in pending and
 * tweens, so that the next move or the end of the component can stop it.
 */
#include "app/scenario/scene/TwoStateObject.h"

#include "engine/navigation/NavObstacle.h"
#include "engine/particles/Particles.h"
#include "engine/physics/Collider.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/time/Tween.h"

namespace merivo {

void RenderState::Describe(TypeBuilder<RenderState>& type) {
    type.Field("mesh", &RenderState::mesh)
        .Field("particles", &RenderState::particles)
        .Field("defaultState", &RenderState::defaultState)
        .Field("activeState", &RenderState::activeState);
}

void BlendShapeState::Describe(TypeBuilder<BlendShapeState>& type) {
    type.Field("mesh", &BlendShapeState::mesh)
        .Field("index", &BlendShapeState::index)
        .Field("defaultWeight", &BlendShapeState::defaultWeight)
        .Field("activeWeight", &BlendShapeState::activeWeight);
}

void TwoStateObject::Describe(TypeBuilder<TwoStateObject>& type) {
    type.Refers(&TwoStateObject::pending)
        .Refers(&TwoStateObject::tweens)
        .Field("useReposition", &TwoStateObject::useReposition)
        .Field("useRotation", &TwoStateObject::useRotation)
        .Field("useRescaling", &TwoStateObject::useRescaling)
        .Field("names", &TwoStateObject::names)
        .Field("transitionTime", &TwoStateObject::transitionTime)
        .Field("blockNavMesh", &TwoStateObject::blockNavMesh)
        .Field("enableCollider", &TwoStateObject::enableCollider)
        .Field("positions", &TwoStateObject::positions)
        .Field("rotations", &TwoStateObject::rotations)
        .Field("scales", &TwoStateObject::scales)
        .Field("renderers", &TwoStateObject::renderers)
        .Field("blendShapes", &TwoStateObject::blendShapes)
        .Method("MoveToDefaultState", &TwoStateObject::MoveToDefaultState)
        .Method("MoveToActiveState", &TwoStateObject::MoveToActiveState)
        .Method("SetDefaultState", &TwoStateObject::SetDefaultState)
        .Method("SetActiveState", &TwoStateObject::SetActiveState);
}

void TwoStateObject::ForgetMove() {
    // The members are emptied before the loops run, so nothing that Cancel or Kill sets off can
    // change the list being walked.
    for (auto& each : std::exchange(pending, {})) each->Cancel();
    for (auto& tween : std::exchange(tweens, {})) tween->Kill();
}

void TwoStateObject::Later(float seconds, Action<> action) {
    pending.push_back(Execute::Delayed(seconds, std::move(action)));
}

void TwoStateObject::Move(bool active) {
    // Without this, a late step of the old move would still strike: a mesh due to be switched for
    // the default state would change after the prop had turned active again.
    ForgetMove();
    // The time belongs to the state being moved to, so the two directions can differ in length.
    float seconds = transitionTime.Of(active);
    Ref<SceneObject> object = &Host();
    Tweens::Kill(object); // also what others have begun
    if (useReposition)
        tweens.push_back(
            Tweens::To(object, &SceneObject::Position, &SceneObject::SetPosition, positions.Of(active), seconds));
    if (useRotation)
        tweens.push_back(Tweens::To(object, &SceneObject::Rotation, &SceneObject::SetRotation,
                                    Quaternion::Euler(rotations.Of(active)), seconds));
    if (useRescaling)
        tweens.push_back(
            Tweens::To(object, &SceneObject::LocalScale, &SceneObject::SetLocalScale, scales.Of(active), seconds));
    // The collider changes halfway: with a transition of 2 seconds, after 1 second.
    if (auto collider = GetComponent<Collider>())
        Later(seconds / 2,
              Bind(collider.Get(), [collider, isOn = enableCollider.Of(active)] { collider->SetEnabled(isOn); }));
    MoveRenderers(active, seconds);
    for (auto& shape : blendShapes) {
        auto mesh = shape.Mesh();
        if (!mesh) continue;
        // These tweens run on the mesh, not on the object, so they are kept in the list for
        // ForgetMove to stop. Mesh and index are captured by value because the lambdas outlive
        // this loop.
        tweens.push_back(Tweens::To<float>(
            mesh, [mesh, index = shape.BlendShapeIndex()] { return mesh->Weight(index); },
            [mesh, index = shape.BlendShapeIndex()](float value) { mesh->SetWeight(index, value); },
            active ? shape.ActiveShapeWeight() : shape.DefaultShapeWeight(), seconds));
    }
    if (auto obstacle = GetComponent<NavObstacle>()) obstacle->SetEnabled(blockNavMesh.Of(active));
}

void TwoStateObject::MoveRenderers(bool active, float seconds) {
    for (auto& state : renderers) {
        // Particles follow at once in both directions. A mesh does so only on the way to the
        // active state; on the way back it waits for the whole transition, whether it is to appear
        // or to vanish.
        const bool isOn = active ? state.IsEnabledWhenActive() : state.IsEnabledWhenDefault();
        if (auto& particles = state.Particles(); particles && isOn) particles->Play();
        else if (particles) particles->Stop();
        auto mesh = state.Mesh();
        if (!mesh) continue;
        if (active) mesh->SetEnabled(isOn);
        else Later(seconds, Bind(mesh.Get(), [mesh, isOn] { mesh->SetEnabled(isOn); })); // it can be seen on its way
    }
}

}
