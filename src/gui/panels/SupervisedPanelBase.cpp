/*
 * Carries what supervised panels share: requests, state, input, events and log. `Show` and `Hide`
 * initialize the panel once and pass on to `ShowInternal` and `HideInternal` of the derived class.
 * That class asks `IsUnderWay` whether there is anything to do, stops the old sequence with
 * `LeaveTransition`, changes the state, and finishes with the help of `Settle` and `TellEnd`. The
 * input settings of the canvas group are remembered at the start, switched off for hiding and put
 * back for showing.
 */
#include "gui/panels/SupervisedPanelBase.h"

#include "engine/input/Focus.h"
#include "engine/input/Unread.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/execution/Execute.h"
#include "gui/panels/PanelSupervisor.h"

namespace merivo {

void PanelTransitionEvents::Describe(TypeBuilder<PanelTransitionEvents>& type) {
    type.Field("onShowStart", &PanelTransitionEvents::onShowStart)
        .Field("onShowComplete", &PanelTransitionEvents::onShowComplete)
        .Field("onHideStart", &PanelTransitionEvents::onHideStart)
        .Field("onHideComplete", &PanelTransitionEvents::onHideComplete);
}

// `settled` isn't among these, so promises that wait for it keep their listeners.
void PanelTransitionEvents::RemoveAllListeners() {
    for (auto* event : {&onShowStart, &onShowComplete, &onHideStart, &onHideComplete}) event->RemoveAllListeners();
}

// `Show` and `Hide` are overloaded; the cast to `Request` picks the ones without parameters.
// Fields with two names can be read under either.
void SupervisedPanelBase::Describe(TypeBuilder<SupervisedPanelBase>& type) {
    using Request = void (ISupervisedPanel::*)();
    type.Implements<ISupervisedPanel>()
        .AtMostOnePerObject()
        .Needs<UiRect, CanvasGroup>()
        .Field("showOnStart", &SupervisedPanelBase::showOnStart)
        .Field("instantShowOnAwake", &SupervisedPanelBase::isSupervised) // in older scenes
        .Field("isSupervised", &SupervisedPanelBase::isSupervised)
        .Field("instantShowOnStart", &SupervisedPanelBase::instantShowOnStart)
        .Field("deactivateOnHide", &SupervisedPanelBase::deactivateOnHide)
        .Field("ignoreTimeScale", &SupervisedPanelBase::ignoreTimeScale)
        .Field("transitionTime", &SupervisedPanelBase::transitionDuration) // in older scenes
        .Field("transitionDuration", &SupervisedPanelBase::transitionDuration)
        .Field("transitionEvents", &SupervisedPanelBase::transitionEvents)
        .Field("debugLevel", &SupervisedPanelBase::debugLevel)
        .Field("tweenFadeSettings", &SupervisedPanelBase::tweenFadeSettings)
        .Refers(&SupervisedPanelBase::sequence)
        .Refers(&SupervisedPanelBase::settled)
        .Property("isShown", &SupervisedPanelBase::IsShownOrInShowTransision, &SupervisedPanelBase::SetShown)
        .Property("State", &SupervisedPanelBase::State)
        .Property("TransitionDuration", &SupervisedPanelBase::TransitionDuration,
                  &SupervisedPanelBase::SetTransitionDuration)
        .Property("ShowOnStart", &SupervisedPanelBase::ShowOnStart, &SupervisedPanelBase::SetShowOnStart)
        .Property("InstantShowOnStart", &SupervisedPanelBase::InstantShowOnStart,
                  &SupervisedPanelBase::SetInstantShowOnStart)
        .Property("DeactivateOnHide", &SupervisedPanelBase::DeactivateOnHide, &SupervisedPanelBase::SetDeactivateOnHide)
        .Property("IgnoreTimeScale", &SupervisedPanelBase::IgnoreTimeScale, &SupervisedPanelBase::SetIgnoreTimeScale)
        .Method("Show", static_cast<Request>(&ISupervisedPanel::Show))
        .Method("Hide", static_cast<Request>(&ISupervisedPanel::Hide));
}

// Requests

void SupervisedPanelBase::Show(Action<> onComplete, Transition transition) {
    Initialize();
    ShowInternal(std::move(onComplete), transition);
}

void SupervisedPanelBase::Hide(Action<> onComplete, Transition transition) {
    Initialize();
    HideInternal(std::move(onComplete), transition);
}

Promise<> SupervisedPanelBase::ShowP() { return Request(Way::Show); }
Promise<> SupervisedPanelBase::HideP() { return Request(Way::Hide); }

// Turns a request into a promise. It can be resolved by the callback of the request or by
// `settled`, which is told at the end of either way. So a show that is turned round into a hide
// still resolves, when the hide has ended.
Promise<> SupervisedPanelBase::Request(Way way) {
    Initialize();
    // Asked before the request, which changes the state.
    const bool isUnderWay = IsShownOrInShowTransision() == (way == Way::Show);
    Promise<> promise;
    const Action<> resolve = [promise] { promise.Resolve(); };
    if (way == Way::Show) Show(resolve);
    else Hide(resolve);
    // An instant transition can be over by now, and then there is nothing to wait for.
    if (!promise.IsPending()) return promise;
    // The callback of an interrupted request isn't called. Who came late is called with the frames, after older ones.
    if (isUnderWay) settled.AddOneTimeListener([resolve] { Execute::Delayed(0, resolve)->MakeStatic(); });
    else settled.AddOneTimeListener(resolve);
    return promise.OwedBy(this);
}

void SupervisedPanelBase::ShowDelayed(float delaySeconds, Action<> onComplete, Transition transition) {
    LogMethod("ShowDelayed");
    // The state is looked at when the delay has passed, not now: a panel that is shown by then
    // just gets its callback.
    Execute::Delayed(delaySeconds, Bind(this, [this, onComplete, transition] { Show(onComplete, transition); }));
}

void SupervisedPanelBase::HideDelayed(float delaySeconds, Action<> onComplete, Transition transition) {
    LogMethod("HideDelayed");
    Execute::Delayed(delaySeconds, Bind(this, [this, onComplete, transition] { Hide(onComplete, transition); }));
}

// Life

void SupervisedPanelBase::Initialize() {
    // The flag is set before the work, so a request made from within, such as from `OnInitialize`,
    // doesn't start it again.
    if (std::exchange(isInitialized, true)) return;
    if (isSupervised) PanelSupervisor::AddPanel(this);
    auto group = GetCanvasGroup();
    // These are the values that showing puts back, so they are read before anything here changes
    // them.
    isInteractable = group->IsInteractable();
    blocksRays = group->BlocksRays();
    ignoresParents = group->IgnoresParents();
    OnInitialize();
    UpdateTransitionState(TransitionState::Hidden);
    // This panel stays active while it can't be seen, and would otherwise catch presses meant for
    // what lies behind it.
    if (!deactivateOnHide && IsHiddenFromSight()) GetCanvasGroup()->SetBlocksRays(false);
}

// The order matters: a panel shown on start has left the hidden state when `DeactivateHidden`
// looks, and stays active. One that isn't shown is switched off here if it deactivates on hiding.
void SupervisedPanelBase::Started() {
    if (showOnStart) ShowInternal({}, Transition::InstantIf(instantShowOnStart));
    DeactivateHidden();
}

void SupervisedPanelBase::Destroyed() {
    PanelSupervisor::RemovePanel(this);
    OnOnDestroy();
}

Ref<CanvasGroup> SupervisedPanelBase::GetCanvasGroup() const { return Host().GetOrAddComponent<CanvasGroup>(); }

// Takes input away at the start of hiding. Panels that deactivate lose it at once; others that
// can't be seen keep their group settings until `Settle`. A panel that stays in sight when hidden
// is left alone.
void SupervisedPanelBase::StopInput() {
    if (!IsHiddenFromSight()) return;
    if (deactivateOnHide) {
        auto group = GetCanvasGroup();
        group->SetBlocksRays(false);
        group->SetInteractable(false);
        group->SetIgnoresParents(false);
    }
    // Otherwise keys would still go to a control in a panel that is leaving.
    if (auto selected = Focus::Selected(); selected && selected->IsBelow(Host())) Focus::Select(nullptr);
}

// Blocks rays again from the start of showing, as far as the panel was authored to, so that
// presses don't reach what lies behind while it comes in.
void SupervisedPanelBase::CoverWhatIsBehind() {
    auto group = GetCanvasGroup();
    group->SetBlocksRays(blocksRays);
    group->SetIgnoresParents(ignoresParents);
    // A panel that deactivates gets this back at the end of showing, in `ResetCanvasGroup`.
    if (!deactivateOnHide) group->SetInteractable(isInteractable);
}

void SupervisedPanelBase::ResetCanvasGroup() {
    CoverWhatIsBehind();
    GetCanvasGroup()->SetInteractable(isInteractable);
}

// A panel in transition isn't hidden yet and stays active, as its movement may still run.
void SupervisedPanelBase::DeactivateHidden() {
    if (deactivateOnHide && State() == TransitionState::Hidden) Host().SetActive(false);
}

// Transitions

void SupervisedPanelBase::UpdateTransitionState(TransitionState newState) {
    // A repeated state has no effects: no log, and no second mark as unread.
    if (transitionState == newState) return;
    // Checked here although `LogVerbose` does so too, which saves building the text.
    if (Allow(debugLevel, DebugLevel::Verbose))
        LogVerbose(Name() + " panel is changing state to " + Value(newState).ToText(), this);
    transitionState = newState;
    // While the panel comes in it takes no presses, though it may already block rays. Any other
    // state allows them again.
    GetCanvasGroup()->SetTakesPresses(newState != TransitionState::ShowTransition);
    if (newState == TransitionState::ShowTransition) Unread::Mark(Host());
}

static constexpr std::string_view NameOf(bool isShow) { return isShow ? "show" : "hide"; }

// True means that the panel is at the wanted end or on its way there, and that the callback has
// been taken care of; the caller then starts nothing. False leaves the callback to the caller.
bool SupervisedPanelBase::IsUnderWay(Way way, const Action<>& onComplete, Transition transition) {
    const bool shows = way == Way::Show;
    const TransitionState end = shows ? TransitionState::Shown : TransitionState::Hidden;
    if (IsShownOrInShowTransision() != shows) return false;
    // An instant request can't shorten a running transition in the same direction. At the end
    // already, it has nothing to complain about.
    if (transition.IsInstant() && State() != end) {
        const std::string name(NameOf(shows));
        Console::Error(GetType().Name() + ": Trying to " + name + " immediately while a " + name +
                           " transition is in progress. This is not currently supported, will wait for the transition "
                           "to finish before invoking onComplete",
                       this);
    }
    // Waits for the end state itself, so a callback that joins a running show comes when the panel
    // is `Shown`, not before.
    if (onComplete) Execute::OnCondition(Bind(this, [this, end] { return State() == end; }), onComplete);
    return true;
}

void SupervisedPanelBase::LeaveTransition(Way way) {
    if (State() == TransitionState::ShowTransition || State() == TransitionState::HideTransition) {
        // The running way is taken to be the opposite of the wanted one, which holds because
        // `IsUnderWay` has already dealt with requests in the same direction.
        const std::string wanted(NameOf(way == Way::Show)), running(NameOf(way != Way::Show));
        LogVerbose(Name() + " panel is in " + running + " transition. Attempting to kill " + running +
                       " sequence and " + wanted + " panel.",
                   nullptr);
    }
    StopSequence();
}

void SupervisedPanelBase::StopSequence() {
    // Counts up even where no sequence is running, so instant transitions are counted, too.
    transitions++;
    // The field is emptied before the kill, so whatever the kill calls finds no sequence here.
    if (auto left = std::exchange(sequence, nullptr); left.Get()) left->Kill();
}

bool SupervisedPanelBase::TellStart(Way way) {
    return TellStart(way == Way::Show ? transitionEvents.onShowStart : transitionEvents.onHideStart);
}

// Brings state and input to rest without telling anyone; that is left to `TellEnd`. Showing
// restores all three group settings. After hiding, a panel that is out of sight but still active
// loses its input here, while one that deactivates has lost it in `StopInput`.
void SupervisedPanelBase::Settle(Way way) {
    const bool shows = way == Way::Show;
    UpdateTransitionState(shows ? TransitionState::Shown : TransitionState::Hidden);
    if (shows) ResetCanvasGroup();
    else if (IsHiddenFromSight() && !deactivateOnHide) {
        GetCanvasGroup()->SetInteractable(false);
        GetCanvasGroup()->SetBlocksRays(false);
    }
}

// The event of the panel comes first, then the callback of the request, then `settled` with the
// waiting promises. Listeners may rely on this order.
void SupervisedPanelBase::TellEnd(Way way, const Action<>& onComplete) {
    Tell(way == Way::Show ? transitionEvents.onShowComplete : transitionEvents.onHideComplete);
    onComplete();
    Tell(settled);
}

Ref<Tween> SupervisedPanelBase::Fade(float alpha, TweenFadeSettings::Timing timing) const {
    return Tweens::To(GetCanvasGroup(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, timing.duration)
        ->SetDelay(timing.delay);
}

Ref<Tween> SupervisedPanelBase::Eased(const Ref<Tween>& tween, Easing easing,
                                      std::optional<MaterialEasing> materialEasing) {
    // A material easing goes before the plain one, which counts just where there is none.
    if (materialEasing) return tween->SetEase(TweenEnumConverter::AsEaseFunction(*materialEasing));
    return tween->SetEase(TweenEnumConverter::AsTweenEase(easing));
}

// Log

void SupervisedPanelBase::LogMethod(std::string_view name) const {
    // The level is checked before the text is made, and `LogVerbose` checks it once more.
    if (Allow(debugLevel, DebugLevel::Verbose)) LogVerbose(Log::Method(this, name), &SharedPart());
}

void SupervisedPanelBase::LogError(const std::string& message, const Ref<Shared>& context) const {
    if (Allow(debugLevel, DebugLevel::Error)) Console::Error(message, context);
}

void SupervisedPanelBase::LogWarning(const std::string& message, const Ref<Shared>& context) const {
    if (Allow(debugLevel, DebugLevel::Warning)) Console::Warning(message, context);
}

void SupervisedPanelBase::LogInfo(const std::string& message, const Ref<Shared>& context) const {
    if (Allow(debugLevel, DebugLevel::Info)) Console::Log(message, context);
}

void SupervisedPanelBase::LogVerbose(const std::string& message, const Ref<Shared>& context) const {
    if (Allow(debugLevel, DebugLevel::Verbose)) Console::Log(message, context);
}

}
