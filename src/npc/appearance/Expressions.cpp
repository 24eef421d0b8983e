/*
 * Plays named facial expressions by adding weights to the shapes of skinned meshes. The component
 * finds an expression by name and starts it or changes its target; on each Updated event of
 * EyesAndHead, UpdateFace lets every expression compute its value and write it to the meshes.
 * Visemes are the exception, written directly by SetVisemeWeight. Each blend shape remembers in
 * previousAmount what it has added, so that expressions sharing a shape can change or withdraw
 * their own part. Shape indexes refer to the first mesh, and the other meshes are matched by shape
 * name.
 */
#include "npc/appearance/Expressions.h"

#include "engine/animation/EyesAndHead.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/math/SmoothDamp.h"
#include "engine/scene/SceneObject.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/time/Clock.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

void BlendShape::Describe(TypeBuilder<BlendShape>& type) {
    type.Field("shapeIndexes", &BlendShape::shapeIndexes)
        .Field("curve", &BlendShape::curve)
        .Field("blendAmount", &BlendShape::blendAmount);
}

void Expression::Describe(TypeBuilder<Expression>& type) {
    type.Field("expressionName", &Expression::expressionName)
        .Field("duration", &Expression::duration)
        .Field("blendShapes", &Expression::blendShapes)
        .Field("mode", &Expression::mode)
        .Field("minWait", &Expression::minWait)
        .Field("maxWait", &Expression::maxWait)
        .Field("resetBlendsOnRun", &Expression::resetBlendsOnRun);
}

void Expression::SetWeightOnAllMeshes(int index, float weight, const Meshes& meshes) {
    if (meshes.empty()) return;
    meshes.front()->SetWeight(index, weight);
    auto& name = meshes.front()->ShapeName(index);
    // The same shape may have another index in another mesh, hence the search by name. Meshes
    // without it are skipped.
    for (size_t i = 1; i < meshes.size(); i++)
        if (auto same = meshes[i]->ShapeIndex(name)) meshes[i]->SetWeight(*same, weight);
}

// Swaps the old share for the new one and leaves the rest of the shape's weight alone. With
// blendAmount 0.5, a weight of 0.8 gives 40; if the shape stands at 50, of which 30 came from
// here, it goes to 50 + 40 - 30 = 60.
void Expression::SetBlendShapeWeight(float weight, BlendShape& blendShape, const Meshes& meshes) {
    if (meshes.empty()) return;
    float amount = weight * 100 * blendShape.blendAmount;
    for (int index : blendShape.shapeIndexes)
        SetWeightOnAllMeshes(index, amount + meshes.front()->Weight(index) - blendShape.previousAmount, meshes);
    blendShape.previousAmount = amount;
}

void Expression::SetExpressionWeight(float weight, const Meshes& meshes) {
    for (auto& blendShape : blendShapes) SetBlendShapeWeight(weight, blendShape, meshes);
}

void Expression::Stop(const Meshes& meshes) {
    running = false;
    // Weight 0 takes back exactly what this expression had added.
    SetExpressionWeight(0, meshes);
}

// Unlike Stop, this also wipes what other expressions have added to the same shapes.
void Expression::Reset(const Meshes& meshes) {
    for (auto& blendShape : blendShapes) {
        blendShape.previousAmount = 0;
        for (int index : blendShape.shapeIndexes) SetWeightOnAllMeshes(index, 0, meshes);
    }
}

// With waits of 2 and 5, a pass that ends at second 10 is followed by one between seconds 12 and
// 15. The first pass doesn't wait, because queuedStartTime begins at 0.
void Expression::QueueNextStart() { queuedStartTime = Clock::TimeSinceSceneLoad() + Random::Range(minWait, maxWait); }

std::optional<float> Expression::NextValue(const Curve& curve, double elapsed) {
    if (mode == BlendMode::PermanentBlend) {
        // Neither the curve nor the elapsed time counts here. The blend glides to its target and
        // is over only when the target is about 0 and less than 0.01 is left.
        currentBlend = SmoothDamp(currentBlend, blendTarget, blendSpeed, blendTime, Clock::DeltaTime());
        return std::abs(blendTarget) < 0.00001f && currentBlend < 0.01f ? std::nullopt : std::optional(currentBlend);
    }
    if (mode == BlendMode::Looping) {
        if (duration <= 0) return std::nullopt;
        // The phase comes from the scene's clock, not from startTime, so loops of equal duration
        // run in step: at second 10 a loop of 4 seconds is at 0.5.
        return curve(static_cast<float>(std::fmod(Clock::TimeSinceSceneLoad(), duration) / duration));
    }
    if (elapsed < duration) return curve(static_cast<float>(elapsed / duration));
    // Only Random reads the queued time. An UntilReset expression goes on running with a share of
    // 0, while the others end here.
    QueueNextStart();
    return mode == BlendMode::UntilReset ? std::optional(0.0f) : std::nullopt;
}

void Expression::Update(const Meshes& meshes) {
    double now = Clock::TimeSinceSceneLoad();
    // A random expression only notes its start in this frame; its shapes begin to move in the next
    // one.
    if (!running && mode == BlendMode::Random && now >= queuedStartTime) {
        running = true;
        startTime = now;
        return;
    }
    if (!running || mode == BlendMode::Viseme) return;
    for (auto& blendShape : blendShapes) {
        auto value = NextValue(blendShape.curve, now - startTime);
        // One blend shape without a value ends the whole expression, and Stop withdraws the shares
        // of all its blend shapes.
        if (!value) return Stop(meshes);
        SetBlendShapeWeight(*value, blendShape, meshes);
    }
}

void Expressions::Describe(TypeBuilder<Expressions>& type) {
    type.Needs<EyesAndHead>()
        .Field("meshes", &Expressions::meshes)
        .Field("expressions", &Expressions::expressions)
        .Method("Run", &Expressions::Run, {"name", "blendAmount", "blendDuration"})
        .Method("SetPermanentBlendTarget", &Expressions::SetPermanentBlendTarget, {"name", "target"})
        .Method("StopPermanentBlend", &Expressions::StopPermanentBlend, {"name"})
        .Method("BlendToIfOver", &Expressions::BlendToIfOver, {"name", "amount", "duration"})
        .Method("SetVisemeWeight", &Expressions::SetVisemeWeight, {"name", "weight"})
        .Method("ResetAll", &Expressions::ResetAll)
        .Method("ClearBlends", &Expressions::ClearBlends)
        .Method("SetBlendShapeMinimumLevel", &Expressions::SetBlendShapeMinimumLevel, {"blendShapeName", "minimum"})
        .Method("WipeBlendShapeMinimumLevels", &Expressions::WipeBlendShapeMinimumLevels)
        .Method("GetIdle", &Expressions::GetIdle);
}

void Expressions::Started() {
    // Empty references go first, because the steps below call into each mesh. Meshes without
    // shapes go before the first one is taken as the reference for all indexes.
    std::erase(meshes, nullptr);
    if (meshes.empty()) meshes = Host().FindAllBelow<SkinnedMesh>(Inactive::Include);
    std::erase_if(meshes, [](auto& mesh) { return mesh->ShapeCount() == 0; });
    int shapes = meshes.empty() ? 0 : meshes.front()->ShapeCount();
    for (auto& expression : expressions) {
        // Indexes outside the first mesh are dropped here, so the later code can use them
        // unchecked.
        for (auto& blendShape : expression.blendShapes)
            if (std::erase_if(blendShape.shapeIndexes, [&](int index) { return index < 0 || index >= shapes; }))
                Console::Error("The expression " + expression.expressionName + " names shapes that the face lacks.",
                               this);
        expression.OnStart();
    }
    ClearBlends();
    GetComponent<EyesAndHead>()->Updated().AddListener(Bind<&Expressions::UpdateFace>(this));
}

void Expressions::UpdateFace() {
    // Taking back a share from a shape that was zeroed meanwhile leaves it below 0. Such weights
    // are raised to 0 before the expressions add to them.
    for (auto& mesh : meshes)
        for (int i = 0; i < static_cast<int>(mesh->Weights().size()); i++)
            if (mesh->Weight(i) < 0) mesh->SetWeight(i, 0);
    for (auto& expression : expressions) expression.Update(meshes);
}

Expression* Expressions::GetExpression(std::string_view name) {
    // Among expressions with the same name, the first wins.
    for (auto& expression : expressions)
        if (EqualsIgnoringCase(expression.expressionName, name)) return &expression;
    return nullptr;
}

Expression* Expressions::FindOrWarn(std::string_view name) {
    auto* expression = GetExpression(name);
    if (!expression)
        Console::Warning("Couldn't find expression " + std::string(name) + " on character " + Host().Name(), this);
    return expression;
}

static void Begin(Expression& expression) {
    expression.running = true;
    expression.startTime = Clock::TimeSinceSceneLoad();
}

void Expressions::Run(std::string_view name, float blendAmount, float blendDuration) {
    auto* expression = FindOrWarn(name);
    if (!expression) return;
    expression->blendTime = blendDuration;
    // This stops the other expressions too. Random ones come back by themselves, but a looping one
    // stays off until it is started again.
    if (expression->resetBlendsOnRun) {
        ResetAll();
        ClearBlends();
    }
    if (expression->mode == Expression::BlendMode::PermanentBlend) expression->blendTarget = blendAmount;
    Begin(*expression);
}

void Expressions::SetPermanentBlendTarget(std::string_view name, float target) {
    auto* expression = FindOrWarn(name);
    if (!expression) return;
    expression->blendTarget = target;
    // It must run even for a target of 0, because the fading out happens in Update. The speed is
    // that of the last blendTime set.
    Begin(*expression);
}

void Expressions::BlendToIfOver(std::string_view name, float amount, float duration) {
    auto* expression = FindOrWarn(name);
    if (!expression) return;
    expression->blendTime = duration;
    if (expression->mode != Expression::BlendMode::PermanentBlend) return;
    // The first shape of the first blend shape stands for the whole expression. Its weight
    // includes what others added and goes up to 100, so an amount of 0.3 is compared as 30.
    int index = expression->blendShapes.at(0).shapeIndexes.at(0);
    if (meshes.at(0)->Weight(index) <= amount * 100) return;
    expression->blendTarget = amount;
    Console::Warning("ba:" + Value(amount).ToText());
    Begin(*expression);
}

void Expressions::SetVisemeWeight(std::string_view name, float weight) {
    if (name.empty()) return Console::Error("Requested null or empty viseme name", this);
    // The weight is applied at once and stays until the next call, since Update passes over
    // expressions in Viseme mode.
    if (auto* expression = GetExpression(name)) expression->SetExpressionWeight(weight, meshes);
    else Console::Error("Couldn't find expression " + std::string(name) + " on character " + Host().Name(), this);
}

// Shared shapes may dip below 0 on the way. If two expressions each added 30, the first brings the
// shape to 0, the second's Stop to -30 and its Reset back to 0.
void Expressions::ResetAll() {
    for (auto& expression : expressions) {
        expression.Stop(meshes);
        expression.Reset(meshes);
    }
}

// Needs at least one mesh. A shape that the first mesh lacks doesn't count as build, so
// ClearBlends zeroes it.
bool Expressions::IsBuild(const std::string& shapeName) const {
    auto index = meshes.front()->ShapeIndex(shapeName);
    return index && *index >= FaceShapes;
}

// Reaches face shapes that no expression uses, but leaves previousAmount as it is; Run therefore
// calls ResetAll as well.
void Expressions::ClearBlends() {
    for (auto& mesh : meshes)
        for (int i = 0; i < static_cast<int>(mesh->Weights().size()); i++)
            if (!IsBuild(mesh->ShapeName(i))) mesh->SetWeight(i, 0);
}

void Expressions::SetBlendShapeMinimumLevel(const std::string& blendShapeName, float minimum) {
    Console::Log("minimumWeight: " + blendShapeName + Value(minimum).ToText());
    // A level can only rise until it is wiped: 20 followed by 10 stays 20, followed by 30 it
    // becomes 30.
    auto& level = minimumLevels.try_emplace(blendShapeName, minimum).first->second;
    level = std::max(level, minimum);
    for (auto& mesh : meshes)
        if (auto index = mesh->ShapeIndex(blendShapeName)) mesh->SetWeight(*index, level);
}

void Expressions::WipeBlendShapeMinimumLevels() {
    std::string text;
    for (auto& [name, level] : minimumLevels) text += " " + name + "=" + Value(level).ToText();
    minimumLevels.clear();
    Console::Log("currentminimumWeigth" + text);
}

std::string Expressions::GetIdle() {
    // These names are tried in order of preference, and the result has the spelling of the
    // expression itself.
    for (std::string_view name : {"normalidle", "idle"})
        if (auto* expression = GetExpression(name)) return expression->expressionName;
    Console::Warning("normalidle or idle expression not found, picking first that contains idle", this);
    for (auto& expression : expressions)
        if (expression.expressionName.find("idle") != std::string::npos) return expression.expressionName;
    return {};
}

}
