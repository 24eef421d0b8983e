#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/execution/Execute.h"

namespace merivo::portrait {

/// Three dots that jump one after another while somebody waits.
class DotsWidget final : public Component {
    TYPE(DotsWidget, Component)
    static void Describe(TypeBuilder<DotsWidget>& type);

public:
    void PlaySequence();
    Ref<TweenSequence> BuildSequence();
    /// In seconds, for a share of a round in hundredths.
    static float GetDuration(float percentage);
    /// For templates that are being tried.
    void TestRebuildSequence() { PlaySequence(); }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void InsertJump(TweenSequence& sequence, const Ref<SceneObject>& dot, int start);

    Vector3 distance{0, 15, 0};
    Ref<SceneObject> leftDot, middleDot, rightDot;
    Ref<CanvasGroup> dotsCanvasGroup;
    bool fadeIn = false;
    Ease inEase = Ease::InQuad, outEase = Ease::OutBack;
    // In hundredths of a round.
    int firstWaveStart = 40, secondWaveStart = 70, timeBetweenWaveSegments = 5, waveDuration = 15;

    std::optional<float> originalHeight;
    Ref<TweenSequence> sequence;
    Ref<Tween> fade;
    Ref<IDeferredExecution> start;
};

}
