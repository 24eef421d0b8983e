/*
 * Shows and hides a panel by fading its CanvasGroup, or by a plain delay when fading is off, and
 * reports each step through events and a promise. Show weeds out requests that change nothing,
 * ends a running fade, and hands over to DoAnimation or, for an instant change, to
 * ImmediateVisibility. DoAnimation calls back into Finish, which fires the complete event and
 * settles the state. Two fields carry the flow: isShown is the latest target, state is how far the
 * panel has come. Prepare has to run before either is used, so the entry points call it
 * themselves.
 */
#include "ui/components/XuiShowable.h"

#include "engine/input/Unread.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/DecoratedString.h"
#include "foundation/extensions/NamedColors.h"

namespace merivo {

void XuiShowable::Describe(TypeBuilder<XuiShowable>& type) {
    using Self = XuiShowable;
    type.AtMostOnePerObject()
        .Needs<CanvasGroup>()
        .Field("showOnStart", &Self::showOnStart)
        .Field("deactivateOnHide", &Self::deactivateOnHide)
        .Field("useTransitionFade", &Self::useTransitionFade)
        .Field("scaleEffectOnShow", &Self::scaleEffectOnShow)
        .Field("transitionDuration", &Self::transitionDuration)
        .Field("onShowStart", &Self::onShowStart)
        .Field("onShowComplete", &Self::onShowComplete)
        .Field("onHideStart", &Self::onHideStart)
        .Field("onHideComplete", &Self::onHideComplete)
        .Refers(&Self::canvasGroup)
        .Refers(&Self::fadeTween)
        .Refers(&Self::afterHiding)
        .Property("IsShown", &Self::IsShown)
        .Property("State", &Self::State)
        .Property("TransitionDuration", &Self::TransitionDuration, &Self::SetTransitionDuration)
        .Method("ShowMe", static_cast<void (Self::*)()>(&Self::ShowMe))
        .Method("ShowMe", static_cast<void (Self::*)(bool)>(&Self::ShowMe), {"show"})
        .Method("HideMe", &Self::HideMe)
        .Method("Toggle", &Self::Toggle)
        .Method("ImmediateVisibility", &Self::ImmediateVisibility, {"visible"});
}

void XuiShowable::SetInput(bool isOn) {
    if (!canvasGroup) return; // the object is on its way out
    canvasGroup->SetInteractable(isOn);
    canvasGroup->SetBlocksRays(isOn);
}

void XuiShowable::OnAwake() { Prepare(); }

void XuiShowable::Prepare() {
    // The flag is set before anything else because SetActive below can wake the object and lead
    // back here through OnAwake. It also keeps a later first activation from applying showOnStart
    // over a Show that has already been made.
    if (std::exchange(isPrepared, true)) return;
    canvasGroup = Host().GetOrAddComponent<CanvasGroup>();
    isShown = showOnStart;
    canvasGroup->SetAlpha(!useTransitionFade || showOnStart ? 1 : 0);
    SetState(showOnStart ? TransitionState::Shown : TransitionState::Hidden);
    if (!showOnStart) SetInput(false);
    if (deactivateOnHide) Host().SetActive(showOnStart);
}

void XuiShowable::OnDestroyed() {
    BaseClass::OnDestroyed();
    for (auto* event : {&onShowStart, &onShowComplete, &onHideStart, &onHideComplete}) event->RemoveAllListeners();
}

void XuiShowable::SetState(TransitionState value) {
    state = value;
    if (value == TransitionState::ShowTransition) Unread::Mark(Host());
    if (!IsAlive()) return;
    using Format = StringFormattingExtensions;
    LogInfo(Format::B(Host().Name()).C(C::White) + Format::C(" panel is changing state to ", C::Gray) +
                Format::C(Value(value).ToText(), C::Magenta),
            this);
}

void XuiShowable::LogInfo(const std::string& message, const Ref<Shared>& context) const {
    // Strictly above Info: a panel whose filter is exactly Info stays silent.
    if (DebugFilter() > DebugLevel::Info) Console::Log(message, context);
}

Promise<> XuiShowable::Show(bool show, Transition transition) {
    if (!IsAlive()) return Promise<>::Resolved();
    const bool wasSwitchedOff = IsSwitchedOff();
    if (wasSwitchedOff && !show) return Promise<>::Resolved();
    Prepare(); // its object may never have been active
    // Prepare has just copied showOnStart, which is true by default, although the object was
    // inactive. Without this correction the first Show(true) would look already fulfilled and
    // return on the next line.
    if (wasSwitchedOff) isShown = false;
    if (show == isShown) return Promise<>::Resolved();
    Promise<> promise;
    // The old fade must end while isShown still holds its target, so that Finish reports the old
    // direction. Its listeners run inside this call and may call Show themselves, hence the second
    // check.
    EndTransition();
    if (!IsAlive() || show == isShown) return Promise<>::Resolved(); // somebody who waited has asked for the same
    if (show) {
        Host().SetActive(true);
        SetInput(true);
    }
    (show ? onShowStart : onHideStart).Invoke();
    SetState(show ? TransitionState::ShowTransition : TransitionState::HideTransition);
    if (transition.IsInstant()) {
        ImmediateVisibility(show);
        promise.Resolve();
        return promise;
    }
    promise.OwedBy(this);
    DoAnimation(show, Bind(this, [this, show, promise] {
                    Finish(show);
                    promise.Resolve();
                }));
    return promise;
}

void XuiShowable::EndTransition() {
    // The field is emptied before Kill, so a callback that gets here again finds nothing left to
    // kill.
    if (auto running = std::exchange(fadeTween, nullptr)) running->Kill();
}

void XuiShowable::AfterHiding(Action<> next) {
    afterHiding = std::move(next);
    Hide().Then(this, [this] { std::exchange(afterHiding, {})(); });
}

// Example without a fade: Show starts at 0 s, an instant hide at 0.1 s sets Hidden. When the
// delayed end of the show arrives at 0.25 s, show differs from isShown and the state is settled,
// so it must not switch input or state back.
bool XuiShowable::IsLate(bool show) const {
    return show != isShown && (state == TransitionState::Shown || state == TransitionState::Hidden);
}

void XuiShowable::Finish(bool show) {
    (show ? onShowComplete : onHideComplete).Invoke();
    if (IsLate(show)) return;
    SetState(show ? TransitionState::Shown : TransitionState::Hidden);
    if (show || isShown) return; // it is on its way back
    if (deactivateOnHide) Host().SetActive(false);
    else SetInput(false);
}

void XuiShowable::DoAnimation(bool show, Action<> onComplete) {
    Prepare();
    // The target changes here and not in Show. An override that doesn't call this version has to
    // reckon with isShown keeping its old value.
    isShown = show;
    if (show && scaleEffectOnShow) {
        // This tween is not kept in fadeTween, so EndTransition leaves it running, and it outlasts
        // the transition: with 0.25 s the end is reported while the scale runs on to 0.375 s.
        Host().SetLocalScale({0.5f, 0.5f, 0});
        Tweens::To(Ref(&Host()), &SceneObject::LocalScale, &SceneObject::SetLocalScale, {1, 1, 1},
                   1.5f * transitionDuration)
            ->SetEase(Ease::OutBack);
    }
    if (!useTransitionFade) {
        Execute::Delayed(transitionDuration, Bind(this,
                                                  [this, show, onComplete] {
                                                      if (!IsLate(show)) SetInput(show);
                                                      onComplete();
                                                  }))
            ->MakeStatic(); // the panel stays when the scene behind it goes
        return;
    }
    fadeTween = Tweens::To(canvasGroup, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, show ? 1 : 0, transitionDuration);
    fadeTween->OnKill(Bind(this, [this, show, onComplete] {
        if (!canvasGroup) return; // the object is on its way out, and nobody arrives any more
        SetInput(show);
        // Cleared before onComplete, because a listener may start the opposite fade there and its
        // new tween would otherwise be dropped.
        fadeTween = {};
        onComplete();
    }));
}

void XuiShowable::ImmediateVisibility(bool visible) {
    Prepare();
    EndTransition();
    if (canvasGroup) canvasGroup->SetAlpha(visible ? 1 : 0);
    SetInput(visible);
    if (deactivateOnHide) Host().SetActive(visible);
    (visible ? onShowComplete : onHideComplete).Invoke();
    SetState(visible ? TransitionState::Shown : TransitionState::Hidden);
    isShown = visible;
}

}
