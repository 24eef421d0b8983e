#pragma once

#include "engine/promises/Promise.h"
#include "foundation/logging/Log.h"
#include "gui/panels/Transition.h"

namespace merivo {

class CanvasGroup;
class SceneObject;

enum class TransitionState { Shown, Hidden, ShowTransition, HideTransition };

/// The moments of a panel's transitions. One that is interrupted doesn't complete.
class IPanelTransitionEvents {
public:
    virtual ~IPanelTransitionEvents() = default;
    virtual IEngineEvent<>& OnShowStart() = 0;
    virtual IEngineEvent<>& OnShowComplete() = 0;
    virtual IEngineEvent<>& OnHideStart() = 0;
    virtual IEngineEvent<>& OnHideComplete() = 0;
};

class PanelTransitionEvents final : public IPanelTransitionEvents {
public:
    Event<>& OnShowStart() override { return onShowStart; }
    Event<>& OnShowComplete() override { return onShowComplete; }
    Event<>& OnHideStart() override { return onHideStart; }
    Event<>& OnHideComplete() override { return onHideComplete; }
    /// Authored ones stay.
    void RemoveAllListeners();

    static void Describe(TypeBuilder<PanelTransitionEvents>& type);

private:
    friend class SupervisedPanelBase;
    Event<> onShowStart, onShowComplete, onHideStart, onHideComplete;
};

/// A part of the screen that comes and goes as a whole. Requests never fail: one for what is already so, or under way,
/// only waits, and the opposite one turns the panel round where it is. The callback of an interrupted request is not
/// called; its promise resolves all the same.
///
///     panel->Show([] { … });
///     panel->Hide(Transition::Instant());
///     panel->HideP().Then(this, [this] { … });
class ISupervisedPanel {
    INTERFACE(ISupervisedPanel)

    virtual TransitionState State() const = 0;
    /// Misspelled, but known by that name.
    bool IsShownOrInShowTransision() const {
        return State() == TransitionState::Shown || State() == TransitionState::ShowTransition;
    }
    virtual IPanelTransitionEvents& Events() = 0;
    virtual SceneObject& GetSceneObject() const = 0;
    virtual Ref<CanvasGroup> GetCanvasGroup() const = 0;

    void Show() { Show(Action<>()); }
    void Show(Transition transition) { Show(Action<>(), transition); }
    virtual void Show(Action<> onComplete, Transition transition = {}) = 0;
    virtual Promise<> ShowP() = 0;
    void Hide() { Hide(Action<>()); }
    void Hide(Transition transition) { Hide(Action<>(), transition); }
    virtual void Hide(Action<> onComplete, Transition transition = {}) = 0;
    virtual Promise<> HideP() = 0;
    // In scaled time, whatever the panel's own transitions follow.
    virtual void ShowDelayed(float delaySeconds, Action<> onComplete = {}, Transition transition = {}) = 0;
    virtual void HideDelayed(float delaySeconds, Action<> onComplete = {}, Transition transition = {}) = 0;

    /// Whether `PanelSupervisor` knows it by the name of its object.
    virtual bool IsSupervised() const = 0;
    virtual float TransitionDuration() const = 0;
    virtual void SetTransitionDuration(float seconds) = 0;
    virtual bool ShowOnStart() const = 0;
    virtual void SetShowOnStart(bool value) = 0;
    virtual bool InstantShowOnStart() const = 0;
    virtual void SetInstantShowOnStart(bool value) = 0;
    virtual bool DeactivateOnHide() const = 0;
    virtual void SetDeactivateOnHide(bool value) = 0;
    virtual bool IgnoreTimeScale() const = 0;
    virtual DebugLevel DebugFilter() const = 0;
    virtual void SetDebugFilter(DebugLevel value) = 0;
};

}
