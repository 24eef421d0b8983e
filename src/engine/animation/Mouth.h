#pragma once

#include "engine/animation/BlendedShape.h"
#include "engine/scene/Component.h"

namespace merivo {

class Animator;
class VoiceLevel;

/// Speaks with the voice beside it: opens as loud as it is, with another shape for each syllable. Faces name the shapes
/// MouthA, MouthE, MouthI, MouthO, MouthU and MouthM; they need not have all. The animator hears of it too, by the
/// parameter Talking, since people talk with their hands.
class Mouth final : public Component {
    TYPE(Mouth, Component)
    static void Describe(TypeBuilder<Mouth>& type);

protected:
    void Enabled() override { FindShapes(); }
    void ChildrenChanged() override { FindShapes(); }
    void LateUpdate() override;
    void Free() override { shapes.clear(); }

private:
    void FindShapes();
    void TellAnimator(float loudness, float seconds);
    struct Shape {
        BlendedShape shape;
        float openness; ///< how far the loudest voice opens it
        float value = 0;
    };
    std::vector<Shape> shapes;
    Ref<VoiceLevel> voice;
    Ref<Animator> animator;
    float silentFor = INFINITY;
    size_t spoken = 0;
    float loudest = 0, quietest = 0; ///< since the syllable began
    float since = 0;
};

}
