#pragma once

#include "engine/promises/Promise.h"
#include "engine/time/Tween.h"
#include "gui/panels/ISupervisedPanel.h"
#include "ui/components/XuiBase.h"

namespace merivo {

/// A panel that fades in and out. A request for what was asked for last resolves at once; the opposite one ends the
/// running transition first.
class XuiShowable : public XuiBase {
    TYPE(XuiShowable, XuiBase)
    static void Describe(TypeBuilder<XuiShowable>& type);

public:
    virtual Promise<> Show() { return Show(true, Transition()); }
    virtual Promise<> Hide() { return Show(false, Transition()); }
    /// Never rejected. What subclasses add to coming and going is left out.
    Promise<> Show(bool show, Transition transition);

    // For authored listeners.
    void ShowMe() { Show(); }
    void HideMe() { Hide(); }
    void ShowMe(bool show) { Show(show, Transition()); }
    void Toggle() { Show(!IsShown(), Transition()); }
    void ImmediateVisibility(bool visible);
    /// Comes or goes in time, and tells when that is over.
    virtual void DoAnimation(bool show, Action<> onComplete);

    TransitionState State() const { return state; }
    /// What was asked for last.
    bool IsShown() const { return isShown && !IsSwitchedOff(); }
    float TransitionDuration() const { return transitionDuration; }
    void SetTransitionDuration(float seconds) { transitionDuration = seconds; }

    IEngineEvent<>& OnShowStart() { return onShowStart; }
    IEngineEvent<>& OnShowComplete() { return onShowComplete; }
    IEngineEvent<>& OnHideStart() { return onHideStart; }
    IEngineEvent<>& OnHideComplete() { return onHideComplete; }

    /// For panels that are to tell all.
    void LogInfo(const std::string& message, const Ref<Shared>& context) const;

protected:
    // Overrides call these.
    void OnAwake() override;
    void OnDestroyed() override;

    /// What comes next on a panel whose content changes out of sight. A later call takes the place of one that waits.
    void AfterHiding(Action<> next);

private:
    /// As it was authored, and nobody has asked for it since.
    bool IsSwitchedOff() const { return !isPrepared && !Host().IsActive(); }
    void Prepare();
    void SetInput(bool isOn);
    void SetState(TransitionState value);
    /// Without a fade, an end can come when the opposite is there already.
    bool IsLate(bool show) const;
    void Finish(bool show);
    /// Who waits for the running one hears of its end inside the call.
    void EndTransition();

    bool showOnStart = true, deactivateOnHide = false, useTransitionFade = true, scaleEffectOnShow = false;
    float transitionDuration = 0.25f;
    Event<> onShowStart, onShowComplete, onHideStart, onHideComplete;

    TransitionState state = TransitionState::Shown;
    Ref<CanvasGroup> canvasGroup;
    bool isPrepared = false, isShown = true;
    Ref<Tween> fadeTween;
    Action<> afterHiding;
};

}
