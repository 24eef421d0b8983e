#pragma once

#include "binding/TweenPreset.h"
#include "engine/scene/Component.h"

namespace merivo {

/// How an object swings about its own size.
struct PunchTweenPreset {
    static void Describe(TypeBuilder<PunchTweenPreset>& type);

    /// At its end the object has the scale 1 again.
    Ref<Tween> CreateTweenOn(const Ref<SceneObject>& object) const;

    TweenPreset punchSettings;
    Vector3 punchAxis{1, 1, 1};
    float punchAxisScale = 1;
    int vibrato = 10; ///< swings in all, there and back
    float elasticy = 1;
};

/// Lets its object swing when listeners call `Play`.
class PunchTweenBehaviour final : public Component {
    TYPE(PunchTweenBehaviour, Component)
    static void Describe(TypeBuilder<PunchTweenBehaviour>& type);

public:
    void Play();
    void Stop();

private:
    PunchTweenPreset punchTweenPreset;
    Ref<Tween> tweener;
};

}
