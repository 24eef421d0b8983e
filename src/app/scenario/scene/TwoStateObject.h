#pragma once

#include "engine/scene/SceneObject.h"
#include "foundation/execution/Execute.h"

namespace merivo {

class Collider;
class MeshRenderer;
class Particles;
class SkinnedMesh;
class Tween;

/// A part of a prop that shows in one of its states, or in both: a mesh, or particles.
struct RenderState {
    static void Describe(TypeBuilder<RenderState>& type);
    Ref<MeshRenderer> mesh;
    Ref<Particles> particles;
    bool defaultState = false, activeState = false;
};

struct BlendShapeState {
    static void Describe(TypeBuilder<BlendShapeState>& type);
    Ref<SkinnedMesh> mesh;
    int index = 0;
    float defaultWeight = 0, activeWeight = 0;
};

/// A prop with two looks: a door that is closed or open, a floor that is clean or wet.
class TwoStateObject final : public Component {
    TYPE(TwoStateObject, Component)
    static void Describe(TypeBuilder<TwoStateObject>& type);

public:
    void MoveToDefaultState() { Move(false); }
    void MoveToActiveState() { Move(true); }
    void SetDefaultState() { MoveToDefaultState(); }
    void SetActiveState() { MoveToActiveState(); }

protected:
    void Destroyed() override { ForgetMove(); }

private:
    /// The same for both states.
    template <class T>
    struct Column {
        T defaultValue{}, activeValue{};
        const T& Of(bool active) const { return active ? activeValue : defaultValue; }
        static void Describe(TypeBuilder<Column>& type) {
            type.Field("defaultValue", &Column::defaultValue).Field("activeValue", &Column::activeValue);
        }
    };

    void Move(bool active);
    void MoveRenderers(bool active, float seconds);
    /// What the last move would still do.
    void ForgetMove();
    void Later(float seconds, Action<> action);

    bool useReposition = false, useRotation = false, useRescaling = false;
    Column<std::string> names{"Default", "Active"};
    Column<float> transitionTime;
    Column<bool> blockNavMesh{false, true}, enableCollider{false, true};
    Column<Vector3> positions, rotations, scales;
    std::vector<RenderState> renderers;
    std::vector<BlendShapeState> blendShapes;

    std::vector<Ref<IDeferredExecution>> pending;
    std::vector<Ref<Tween>> tweens;
};

}
