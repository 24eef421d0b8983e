/*
 * Holds the parts of effects that don't depend on the target's type: the list of running tweens
 * and the layer laid over an element. SetTargets must come before StartEffect, since without a
 * layer there is nothing to run.
 */
#include "ui/components/UiEffect.h"

#include "engine/ui/LayoutElement.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

void UiEffect::Describe(TypeBuilder<UiEffect>& type) { type.Implements<IUiEffect>().Refers(&UiEffect::effects); }

void UiEffect::KillAll() {
    // The list is emptied before the first tween is killed, so a call that comes back here
    // meanwhile finds nothing left to kill.
    for (auto& tween : std::exchange(effects, {})) tween->Kill();
}

void UiEffect::SetEffects(std::vector<Ref<Tween>> tweens) {
    KillAll();
    effects = std::move(tweens);
}

void LayerEffect::Describe(TypeBuilder<LayerEffect>& type) {
    // A copy of the element has a copy of the layer.
    type.Needs<UiRect>().Field("layerObject", &LayerEffect::layerObject);
}

void LayerEffect::SetTargets(const std::vector<Ref<SceneObject>>& targets) {
    // Only the first target counts. Without one, a layer from an earlier call stays as it was.
    if (targets.empty() || !targets.front()) return;
    Cover(*targets.front());
    SetupEffect(*targets.front(), *layerObject);
}

void LayerEffect::Cover(SceneObject& target) {
    if (!layerObject) layerObject = SceneObject::Create("LayerEffect");
    layerObject->SetParent(&target, Keep::LocalPlacement);
    layerObject->GetOrAddComponent<LayoutElement>()->SetIgnoresLayout(true);
    layerObject->SetLocalRotation({});
    layerObject->SetLocalScale({1, 1, 1});
    UiRect& layer = *layerObject->Rect();
    const UiRect& own = *Host().Rect();
    SetSize(layer, own.Size());
    // Placed by the centre of the rectangle, not by the object's own position, which may lie
    // elsewhere in it. The anchors come last, when size and place are settled.
    layerObject->SetPosition(Host().ToWorld(Vector3(own.Rect().Center())));
    SetAnchorsWithoutMoving(layer, {0, 0}, {1, 1});
}

void LayerEffect::Destroyed() {
    // The base class kills the tweens first, so none of them is left working on the layer when it
    // goes.
    BaseClass::Destroyed();
    if (layerObject) Destroy(layerObject);
}

void LayerEffect::StartEffect() {
    // A yoyo comes back by itself, so it leaves the flag alone and EndEffect then has nothing to
    // undo.
    started |= !Yoyo();
    RunLayerEffect([this](auto& layer) {
        auto tween = TurnOn(layer);
        return Yoyo() ? tween->SetLoops(2, LoopType::Yoyo) : tween;
    });
}

void LayerEffect::EndEffect() {
    if (std::exchange(started, false)) RunLayerEffect([this](auto& layer) { return TurnOff(layer); });
}

}
