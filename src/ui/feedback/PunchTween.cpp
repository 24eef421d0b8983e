/*
 * Makes an object's scale swing. Play builds a tween from the preset and keeps it in tweener, and
 * Stop takes it out again, so the component holds one swing at most.
 */
#include "ui/feedback/PunchTween.h"

#include "engine/scene/SceneObject.h"
#include "engine/time/Tween.h"

namespace merivo {

void PunchTweenPreset::Describe(TypeBuilder<PunchTweenPreset>& type) {
    type.Field("punchSettings", &PunchTweenPreset::punchSettings)
        .Field("punchAxis", &PunchTweenPreset::punchAxis)
        .Field("punchAxisScale", &PunchTweenPreset::punchAxisScale)
        .Field("vibrato", &PunchTweenPreset::vibrato)
        .Field("elasticy", &PunchTweenPreset::elasticy);
}

Ref<Tween> PunchTweenPreset::CreateTweenOn(const Ref<SceneObject>& object) const {
    // The duration below follows the length of this vector: the default axis {1, 1, 1} with scale
    // 1 gives about 1.73, not 1.
    Vector3 punch = punchAxis * punchAxisScale;
    auto* scaled = object.Get();
    auto tween = Tweens::Swing(
        object, [scaled] { return scaled->LocalScale(); }, [scaled](Vector3 value) { scaled->SetLocalScale(value); },
        punch, punchSettings.CalculateDuration(punch.Length()), vibrato, elasticy);
    // The end scale is 1 whatever the object had before, so a swing killed halfway leaves no odd
    // size.
    return punchSettings.ApplyTo(tween)->OnKill(Bind(scaled, [scaled] { scaled->SetLocalScale({1, 1, 1}); }));
}

void PunchTweenBehaviour::Describe(TypeBuilder<PunchTweenBehaviour>& type) {
    type.Field("punchTweenPreset", &PunchTweenBehaviour::punchTweenPreset)
        .Method("Play", &PunchTweenBehaviour::Play)
        .Method("Stop", &PunchTweenBehaviour::Stop)
        .Refers(&PunchTweenBehaviour::tweener);
}

void PunchTweenBehaviour::Play() {
    Stop();
    tweener = punchTweenPreset.CreateTweenOn(&Host());
}

void PunchTweenBehaviour::Stop() {
    // Empties tweener before Complete, so that callbacks run by it find no tween here.
    if (auto running = std::exchange(tweener, nullptr); running && running->IsActive()) running->Complete();
}

}
