#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "binding/Observable.h"

namespace merivo {

/// How long the learner may still play in this schedule. When nothing is left, the cards no longer react.
class PlayTimeTracker final : public ObservableComponent {
    TYPE(PlayTimeTracker, ObservableComponent)
    static void Describe(TypeBuilder<PlayTimeTracker>& type);

public:
    static constexpr const char* PrefTimeSpentKey = "PlayTimeSpentInSchedule";
    static constexpr const char* TotalPlayTimeKey = "TotalPlayTime";

    static bool Initialized();
    /// "00h 06m 40s"
    static std::string GetTimeLeftString();
    static std::string TimeLeftString() { return GetTimeLeftString(); }
    /// Also true where nobody counts.
    static bool HasTimeLeft();
    /// Whole days aren't shown.
    static std::string ToText(int seconds);

protected:
    void Created() override;
    void Started() override;

private:
    void UpdateTracker();
    void HandleEnded(const ModuleEvent::Ended& message);
    void ClearTimePref();
    /// Once the loading screen is gone.
    void OpenCards();

    StringObservable timeLeftString;
};

/// Tells the learner how much play time is left.
class DisclaimerPopper final : public Component {
    TYPE(DisclaimerPopper, Component)
    static void Describe(TypeBuilder<DisclaimerPopper>& type);

public:
    static void Pop();
    void Test() { Pop(); }

protected:
    void Started() override { Pop(); }
};

/// Ends a run in which the learner does nothing for too long.
class ScenarioTimeout final : public Component {
    TYPE(ScenarioTimeout, Component)
public:
    static bool IsInteracting();

protected:
    void Created() override;
    void Started() override;
    void Update() override;
    void ApplicationPaused(bool isPaused) override { SetAway(isPaused); }
    void ApplicationFocused(bool hasFocus) override { SetAway(!hasFocus); }

private:
    void HandleStarted();
    void HandleEnded() { isActive = false; }
    /// The time outside of the app counts too, once: the app may go on meanwhile.
    void SetAway(bool isNowAway);

    bool isActive = false, isAway = false;
    int timeoutSeconds = 0;
    double inactiveSeconds = 0, awaySince = 0, inactiveBefore = 0;
};

}
