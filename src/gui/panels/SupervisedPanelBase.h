#pragma once

#include "engine/scene/Component.h"
#include "engine/time/Tween.h"
#include "gui/motion/TweenEnumConverter.h"
#include "gui/motion/TweenFadeSettings.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

/// What all kinds of panels do alike: they take requests at any time, know how far they are, and tell those who wait.
/// See `SlidingPanel` for the kinds with one place to be seen at, and `MultiStatePanel` for the one with several.
class SupervisedPanelBase : public Component, public ISupervisedPanel {
    TYPE(SupervisedPanelBase, Component)
    static void Describe(TypeBuilder<SupervisedPanelBase>& type);

public:
    TransitionState State() const override { return transitionState; }
    PanelTransitionEvents& Events() override { return transitionEvents; }
    SceneObject& GetSceneObject() const override { return Host(); }
    Ref<CanvasGroup> GetCanvasGroup() const override;

    using ISupervisedPanel::Hide;
    using ISupervisedPanel::Show;
    void Show(Action<> onComplete, Transition transition = {}) override;
    Promise<> ShowP() override;
    void Hide(Action<> onComplete, Transition transition = {}) override;
    Promise<> HideP() override;
    void ShowDelayed(float delaySeconds, Action<> onComplete = {}, Transition transition = {}) override;
    void HideDelayed(float delaySeconds, Action<> onComplete = {}, Transition transition = {}) override;

    /// For bindings: a truth value shows and hides it.
    void SetShown(bool value) { value ? Show() : Hide(); }

    bool IsSupervised() const override { return isSupervised; }
    float TransitionDuration() const override { return transitionDuration; }
    void SetTransitionDuration(float seconds) override { transitionDuration = seconds; }
    bool ShowOnStart() const override { return showOnStart; }
    void SetShowOnStart(bool value) override { showOnStart = value; }
    bool InstantShowOnStart() const override { return instantShowOnStart; }
    void SetInstantShowOnStart(bool value) override { instantShowOnStart = value; }
    bool DeactivateOnHide() const override { return deactivateOnHide; }
    void SetDeactivateOnHide(bool value) override { deactivateOnHide = value; }
    bool IgnoreTimeScale() const override { return ignoreTimeScale; }
    void SetIgnoreTimeScale(bool value) { ignoreTimeScale = value; }
    DebugLevel DebugFilter() const override { return debugLevel; }
    void SetDebugFilter(DebugLevel value) override { debugLevel = value; }
    TweenFadeSettings& FadeSettings() { return tweenFadeSettings; }
    UiRect& RectTransform() const { return *Host().Rect(); }
    /// None when the parent has no rectangle.
    const UiRect* ParentRectTransform() const { return Host().Parent() ? Host().Parent()->Rect() : nullptr; }

protected:
    /// Where a request leads.
    enum class Way { Show, Hide };

    /// Everything that a panel needs before its first request, which may come before its object was ever active.
    void Initialize();
    /// Puts the panel where it lies when it is hidden.
    virtual void OnInitialize() = 0;
    virtual void ShowInternal(Action<> onComplete, Transition transition) = 0;
    virtual void HideInternal(Action<> onComplete, Transition transition) = 0;
    /// Whether a hidden panel can't be seen even where it lies on the screen.
    virtual bool FadesOut() const { return tweenFadeSettings.useTransitionFade; }
    /// Whether it can't be reached at all while it is hidden.
    virtual bool IsHiddenFromSight() const { return true; }
    virtual void OnOnDestroy() {}

    // What the transitions of all kinds are made of.

    /// True when the panel is there already or on its way; the callback then waits for that.
    bool IsUnderWay(Way way, const Action<>& onComplete, Transition transition);
    /// Stops a running transition where it is. Whoever waited for it hears of that through `TellInterrupted`.
    void LeaveTransition(Way way);
    void StopSequence();
    void TellInterrupted() { Tell(settled); }
    void UpdateTransitionState(TransitionState newState);
    /// False when a listener has sent the panel elsewhere, or destroyed it: the transition is then over already.
    template <class... Args>
    bool TellStart(const Event<Args...>& event, std::type_identity_t<Args>... arguments) {
        const int told = transitions;
        Tell(event, arguments...);
        return told == transitions && IsAlive();
    }
    bool TellStart(Way way);
    // The last steps: the state, then the event and the callback.
    void Settle(Way way);
    void TellEnd(Way way, const Action<>& onComplete);
    void DeactivateHidden();
    /// Keys no longer go to what is on its way out. If that will be inactive, it also lets the pointer through, and its
    /// controls show that they can't be used any more; what stays active does so when it is hidden.
    void StopInput();
    /// What comes covers what lies behind it, also while its own controls wait until it is there.
    void CoverWhatIsBehind();
    /// All as it was authored.
    void ResetCanvasGroup();

    /// A listener that fails must not leave the panel half open.
    template <class... Args>
    void Tell(const Event<Args...>& event, std::type_identity_t<Args>... arguments) {
        try {
            event.Invoke(arguments...);
        } catch (...) {
            Console::Exception(std::current_exception(), this);
        }
    }

    Ref<Tween> Fade(float alpha, TweenFadeSettings::Timing timing) const;
    /// By the curve of material design, if there is one.
    static Ref<Tween> Eased(const Ref<Tween>& tween, Easing easing, std::optional<MaterialEasing> materialEasing);

    void LogMethod(std::string_view name) const;
    // As far as the panel's own filter lets them through.
    void LogError(const std::string& message, const Ref<Shared>& context) const;
    void LogWarning(const std::string& message, const Ref<Shared>& context) const;
    void LogInfo(const std::string& message, const Ref<Shared>& context) const;
    void LogVerbose(const std::string& message, const Ref<Shared>& context) const;

    Ref<TweenSequence> sequence; ///< the running transition

private:
    void Created() override { Initialize(); }
    void Started() override;
    void Destroyed() final;
    Promise<> Request(Way way);

    bool showOnStart = false, isSupervised = true, instantShowOnStart = false;
    bool deactivateOnHide = true, ignoreTimeScale = false;
    float transitionDuration = 0.375f;
    PanelTransitionEvents transitionEvents;
    DebugLevel debugLevel = DebugLevel::Info;
    TweenFadeSettings tweenFadeSettings;

    TransitionState transitionState = TransitionState::Shown;
    Event<> settled; ///< a transition has ended, by itself or not
    int transitions = 0;
    bool isInteractable = true, blocksRays = true, ignoresParents = false, isInitialized = false;
};

}
