/*
 * Holds the settings of a prop with two states and what its current move still has to do. Each
 * setting is a pair of values, one for each state, and a single flag picks the side for all of
 * them. The public methods differ only in that flag and lead to the same private Move, so a new
 * call replaces a move that is under way.
 */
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
class RenderState {
public:
    static void Describe(TypeBuilder<RenderState>& type);
    const Ref<MeshRenderer>& Mesh() const { return mesh; }
    // The type is written with its namespace because this method has the same name and would hide
    // it inside the class.
    const Ref<merivo::Particles>& Particles() const { return particles; }
    bool IsEnabledWhenDefault() const { return defaultState; }
    bool IsEnabledWhenActive() const { return activeState; }

private:
    Ref<MeshRenderer> mesh;
    Ref<merivo::Particles> particles;
    bool defaultState = false, activeState = false;
};

// The weight of one blend shape of a mesh in each of the two states; without a mesh the entry is
// passed over.
class BlendShapeState {
public:
    static void Describe(TypeBuilder<BlendShapeState>& type);
    const Ref<SkinnedMesh>& Mesh() const { return mesh; }
    int BlendShapeIndex() const { return index; }
    float DefaultShapeWeight() const { return defaultWeight; }
    float ActiveShapeWeight() const { return activeWeight; }

private:
    Ref<SkinnedMesh> mesh;
    int index = 0;
    float defaultWeight = 0, activeWeight = 0;
};

/// A prop with two looks: a door that is closed or open, a floor that is clean or wet.
class TwoStateObject final : public Component {
    TYPE(TwoStateObject, Component)
    static void Describe(TypeBuilder<TwoStateObject>& type);

public:
    /// What it has in each state.
    template <class T>
    struct ColumnProperty {
        T defaultValue{}, activeValue{};
        // With the pair {false, true}, Of(false) gives false and Of(true) gives true.
        const T& Of(bool active) const { return active ? activeValue : defaultValue; }
        static void Describe(TypeBuilder<ColumnProperty>& type) {
            type.Field("defaultValue", &ColumnProperty::defaultValue)
                .Field("activeValue", &ColumnProperty::activeValue);
        }
    };
    using TitleColumnProperty = ColumnProperty<std::string>;
    using FloatColumnProperty = ColumnProperty<float>;
    using BoolColumnProperty = ColumnProperty<bool>;
    using Vector3ColumnProperty = ColumnProperty<Vector3>;

    void MoveToDefaultState() { Move(false); }
    void MoveToActiveState() { Move(true); }
    // Not a jump: it takes the transition time like the move itself.
    void SetDefaultState() { MoveToDefaultState(); }
    void SetActiveState() { MoveToActiveState(); }

protected:
    // Steps and tweens still under way would otherwise go on after the component has gone.
    void Destroyed() override { ForgetMove(); }

private:
    void Move(bool active);
    void MoveRenderers(bool active, float seconds);
    /// What the last move would still do.
    void ForgetMove();
    void Later(float seconds, Action<> action);

    bool useReposition = false, useRotation = false, useRescaling = false;
    TitleColumnProperty names{"Default", "Active"};
    FloatColumnProperty transitionTime;
    // Unless configured otherwise, the obstacle and the collider are on in the active state and
    // off in the default one.
    BoolColumnProperty blockNavMesh{false, true}, enableCollider{false, true};
    // Rotations are Euler angles, turned into a quaternion when a move starts.
    Vector3ColumnProperty positions, rotations, scales;
    std::vector<RenderState> renderers;
    std::vector<BlendShapeState> blendShapes;

    std::vector<Ref<IDeferredExecution>> pending;
    std::vector<Ref<Tween>> tweens;
};

}
