#pragma once

#include "binding/Observable.h"
#include "binding/scene/Highlander.h"

namespace merivo {

/// The countdown of a scene, which views can bind to. It runs on below zero until somebody stops it.
class ObservableTimer final : public Highlander<ObservableTimer> {
    TYPE(ObservableTimer, Highlander<ObservableTimer>)
    static void Describe(TypeBuilder<ObservableTimer>& type);

public:
    bool IsRunning() const { return isRunning; }
    void SetIsRunning(bool value) { isRunning.Set(this, value, "IsRunning"); }
    bool IsPaused() const { return isPaused; }
    void SetIsPaused(bool value) { isPaused.Set(this, value, "IsPaused"); }
    float TotalTimeSeconds() const { return totalTimeSeconds; }
    void SetTotalTimeSeconds(float value);
    float TimeLeftSeconds() const { return timeLeftSeconds; }
    void SetTimeLeftSeconds(float value);

    /// "01 : 30"
    std::string TotalTimeString() const;
    std::string TimeLeftString() const;
    /// What is left of the total, from 0 to 1.
    float TimerProgress() const;
    bool IsOvertime() const { return timeLeftSeconds <= 0; }

    void StartTimer();
    void StopTimer();
    void PauseTimer();
    /// Keeps it running when it runs.
    void ResetTimer(float seconds);

protected:
    void Update() override;

private:
    BoolObservable isRunning, isPaused;
    FloatObservable totalTimeSeconds{0, DependentProperties{"TotalTimeString"}};
    FloatObservable timeLeftSeconds{0, DependentProperties{"TimerProgress", "IsOvertime"}};
    int lastFullSecond = 0;
};

}
