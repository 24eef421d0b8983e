/*
 * Runs the showing and hiding of a panel that moves between two places. Both requests meet in
 * `Run`, which leaves a transition under way, changes the state and then either places the panel
 * at once or lets the derived class fill a tween sequence through `Move`. Both ways end in the
 * same completion, which hands over to `Complete`.
 */
#include "gui/panels/SlidingPanel.h"

#include "engine/ui/CanvasGroup.h"

namespace merivo {

void SlidingPanel::Describe(TypeBuilder<SlidingPanel>& type) {
    type.Field("easeType", &SlidingPanel::easeType)
        .Field("useMaterialEasing", &SlidingPanel::useMaterialEasing)
        .Field("showMaterialEase", &SlidingPanel::showMaterialEase)
        .Field("hideMaterialEase", &SlidingPanel::hideMaterialEase)
        .Field("hideEaseType", &SlidingPanel::hideEaseType)
        .Field("hideDuration", &SlidingPanel::hideDuration);
}

void SlidingPanel::ShowInternal(Action<> onComplete, Transition transition) {
    Run(Way::Show, std::move(onComplete), transition);
}

void SlidingPanel::HideInternal(Action<> onComplete, Transition transition) {
    Run(Way::Hide, std::move(onComplete), transition);
}

// Without a sequence the full time is due; a sequence without length counts as not begun.
float SlidingPanel::ElapsedShare() const {
    if (!sequence.Get()) return 1;
    const float duration = sequence->Duration();
    return duration > 0 ? Clamp01(sequence->Elapsed() / duration) : 0;
}

void SlidingPanel::Run(Way way, Action<> onComplete, Transition transition) {
    const bool shows = way == Way::Show;
    if (IsUnderWay(way, onComplete, transition)) return;
    if (shows) {
        CoverWhatIsBehind();
        Host().SetActive(true);
    } else StopInput();

    const bool turnsRound = State() == TransitionState::ShowTransition || State() == TransitionState::HideTransition;
    // Read before `LeaveTransition` drops the sequence. A show of 0.4 seconds interrupted after
    // 0.1 gives 0.25, so a hide of 0.4 seconds takes 0.1.
    const float share = turnsRound ? ElapsedShare() : 1;
    // Comes before the change of state, since it looks at the old one.
    LeaveTransition(way);
    UpdateTransitionState(shows ? TransitionState::ShowTransition : TransitionState::HideTransition);

    auto complete = Bind(this, [this, way, onComplete] {
        sequence = nullptr;
        // A fade ends a hair's breadth beside it, and then what can't be seen would still be drawn.
        if (FadesOut()) GetCanvasGroup()->SetAlpha(way == Way::Show ? 1 : 0);
        Complete(way, onComplete);
    });
    if (transition.IsInstant()) {
        // When `TellStart` answers false, the panel is neither placed nor completed here.
        if (!TellStart(way)) return;
        Place(way);
        Action<>(std::move(complete))();
        return;
    }
    auto movement = sequence = Tweens::Sequence(this);
    movement->SetUnscaled(IgnoreTimeScale());
    movement->OnStart(Bind(this, [this, way] { TellStart(way); }));
    movement->OnComplete(std::move(complete));
    // A duration in the request goes before the panel's own, and hiding without one of its own
    // takes that of showing.
    const float own = shows ? TransitionDuration() : hideDuration.value_or(TransitionDuration());
    Move(*movement, {way, transition.SecondsOr(own), share, turnsRound});
    if (turnsRound) TellInterrupted();
}

Ref<Tween> SlidingPanel::Eased(const Ref<Tween>& tween, Way way) const {
    const bool shows = way == Way::Show;
    const MaterialEasing material = shows ? showMaterialEase : hideMaterialEase;
    return SupervisedPanelBase::Eased(tween, shows ? easeType : hideEaseType.value_or(easeType),
                                      useMaterialEasing ? std::optional(material) : std::nullopt);
}

}
