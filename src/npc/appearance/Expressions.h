#pragma once

#include "engine/math/Curve.h"
#include "engine/scene/Component.h"

namespace merivo {

class SkinnedMesh;

/// A part of an expression: shapes of the face that move together.
struct BlendShape {
    static void Describe(TypeBuilder<BlendShape>& type);
    std::vector<int> shapeIndexes; ///< of the first mesh
    Curve curve;                   ///< from 0 to 1 in both directions
    float blendAmount = 1;

    float previousAmount = 0; ///< what it has added to the shapes
};

/// Something that a face can do, by name. It adds its own share to each shape, so that several may act at once.
class Expression {
public:
    enum class BlendMode { Random, Looping, Triggered, Viseme, PermanentBlend, UntilReset };
    using Meshes = std::vector<Ref<SkinnedMesh>>;
    static void Describe(TypeBuilder<Expression>& type);

    void OnStart() { running = mode == BlendMode::Looping; }
    /// One frame.
    void Update(const Meshes& meshes);
    void Stop(const Meshes& meshes);
    void Reset(const Meshes& meshes);
    // From 0 to 1
    void SetExpressionWeight(float weight, const Meshes& meshes);
    static void SetBlendShapeWeight(float weight, BlendShape& blendShape, const Meshes& meshes);
    /// From 0 to 100. The index is that of the first mesh; the others know the shape by its name.
    static void SetWeightOnAllMeshes(int index, float weight, const Meshes& meshes);

    std::string expressionName;
    float duration = 1; ///< of one pass, in seconds
    std::vector<BlendShape> blendShapes;
    BlendMode mode = BlendMode::Random;
    float minWait = 0, maxWait = 0; ///< between two passes of a random one
    bool resetBlendsOnRun = false;

    bool running = false;
    // In the time of the scene.
    double startTime = 0, queuedStartTime = 0;
    // Of a permanent one.
    float blendTarget = 0, blendTime = 0;

private:
    /// None once the pass is over.
    std::optional<float> NextValue(const Curve& curve, double elapsed);
    void QueueNextStart();

    float currentBlend = 0, blendSpeed = 0;
};

/// The expressions of a face. Names may be written in any letter case.
class Expressions final : public Component {
    TYPE(Expressions, Component)
    static void Describe(TypeBuilder<Expressions>& type);

public:
    /// Of a mesh. Those behind them are the build of somebody, which no expression changes.
    static constexpr int FaceShapes = 68;

    void Run(std::string_view name, float blendAmount, float blendDuration);
    void SetPermanentBlendTarget(std::string_view name, float target);
    void StopPermanentBlend(std::string_view name) { SetPermanentBlendTarget(name, 0); }
    /// Only when the face shows more of it than that.
    void BlendToIfOver(std::string_view name, float amount, float duration);
    void SetVisemeWeight(std::string_view name, float weight);
    void ResetAll();
    void ClearBlends();
    // Shapes of the face that keep at least this weight, from 0 to 100.
    void SetBlendShapeMinimumLevel(const std::string& blendShapeName, float minimum);
    void WipeBlendShapeMinimumLevels();

    /// None when there is no such.
    Expression* GetExpression(std::string_view name);
    /// How the face rests; empty without any such expression.
    std::string GetIdle();

protected:
    void Started() override;

private:
    bool IsBuild(const std::string& shapeName) const;
    void UpdateFace();
    Expression* FindOrWarn(std::string_view name);

    std::vector<Ref<SkinnedMesh>> meshes; ///< all below the object unless some are named
    std::vector<Expression> expressions;
    std::map<std::string, float> minimumLevels;
};

}
