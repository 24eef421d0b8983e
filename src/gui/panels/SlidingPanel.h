#pragma once

#include "gui/panels/SupervisedPanelBase.h"

namespace merivo {

/// A panel that lies in one place when it is shown and in another one when it is hidden. Turned round on its way, it
/// goes back from where it is, in as large a part of its time as the interrupted way has run.
class SlidingPanel : public SupervisedPanelBase {
    TYPE(SlidingPanel, SupervisedPanelBase)
    static void Describe(TypeBuilder<SlidingPanel>& type);

public:
    Easing EaseType() const { return easeType; }
    void SetEaseType(Easing value) { easeType = value; }
    bool UseMaterialEasing() const { return useMaterialEasing; }
    void SetUseMaterialEasing(bool value) { useMaterialEasing = value; }
    MaterialEasing ShowMaterialEase() const { return showMaterialEase; }
    void SetShowMaterialEase(MaterialEasing value) { showMaterialEase = value; }
    MaterialEasing HideMaterialEase() const { return hideMaterialEase; }
    void SetHideMaterialEase(MaterialEasing value) { hideMaterialEase = value; }
    /// Without them it leaves as it came.
    void SetHiding(Easing easing, float seconds) { hideEaseType = easing, hideDuration = seconds; }

protected:
    struct Journey {
        Way way;
        float duration; ///< of the whole way
        float share;    ///< of that time, for who turns round
        bool turnsRound;
        float Seconds() const { return duration * share; }
    };
    /// Adds the movement, from where the panel is when it turns round.
    virtual void Move(TweenSequence& movement, const Journey& journey) = 0;
    /// To the end of the way, at once.
    virtual void Place(Way way) = 0;
    virtual void Complete(Way way, const Action<>& onComplete) = 0;

    void ShowInternal(Action<> onComplete, Transition transition) override;
    void HideInternal(Action<> onComplete, Transition transition) override;
    /// A drawer that leaves its handle on the screen stays usable.
    bool IsHiddenFromSight() const override { return DeactivateOnHide() || FadesOut(); }
    Ref<Tween> Eased(const Ref<Tween>& tween, Way way) const;

private:
    void Run(Way way, Action<> onComplete, Transition transition);
    /// Of the running transition.
    float ElapsedShare() const;

    Easing easeType = Easing::OutQuad;
    bool useMaterialEasing = false;
    MaterialEasing showMaterialEase = MaterialEasing::Deceleration, hideMaterialEase = MaterialEasing::Sharp;
    std::optional<Easing> hideEaseType;
    std::optional<float> hideDuration;
};

}
