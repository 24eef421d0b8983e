#pragma once

#include "binding/Observable.h"
#include "binding/scene/Highlander.h"

namespace merivo {

/// The countdown of a scene, which views can bind to. It runs on below zero until somebody stops it. All its functions
/// speak to the one that the scene has, or make one.
class ObservableTimer final : public Lowlander<ObservableTimer> {
    TYPE(ObservableTimer, Lowlander<ObservableTimer>)
    static void Describe(TypeBuilder<ObservableTimer>& type);

public:
    static bool IsRunning() { return Self()->isRunning; }
    static void SetIsRunning(bool value) { Self()->isRunning.Set(Self().Get(), value); }
    static bool IsPaused() { return Self()->isPaused; }
    static void SetIsPaused(bool value) { Self()->isPaused.Set(Self().Get(), value); }
    static float TotalTimeSeconds() { return Self()->totalTimeSeconds; }
    static void SetTotalTimeSeconds(float value) { Self()->StoreTotalTime(value); }
    static float TimeLeftSeconds() { return Self()->timeLeftSeconds; }
    static void SetTimeLeftSeconds(float value) { Self()->StoreTimeLeft(value); }

    /// "01 : 30"
    static std::string TotalTimeString() { return Self()->TotalText(); }
    static std::string TimeLeftString() { return Self()->LeftText(); }
    /// What is left of the total, from 0 to 1.
    static float TimerProgress() { return Self()->ShareLeft(); }
    static bool IsOvertime() { return Self()->IsOver(); }

    static void StartTimer();
    static void StopTimer();
    static void PauseTimer();
    /// Keeps it running when it runs.
    static void ResetTimer(float time);

protected:
    void Update() override;

private:
    // What bindings read of the component that they found, and how it takes new values.
    float Total() const { return totalTimeSeconds; }
    void StoreTotalTime(float value);
    float Left() const { return timeLeftSeconds; }
    void StoreTimeLeft(float value);
    std::string TotalText() const;
    std::string LeftText() const;
    float ShareLeft() const;
    bool IsOver() const { return timeLeftSeconds <= 0; }

    BoolObservable isRunning, isPaused;
    FloatObservable totalTimeSeconds{0, DependentProperties{"TotalTimeString"}};
    FloatObservable timeLeftSeconds{0, DependentProperties{"TimerProgress", "IsOvertime"}};
    int lastFullSecond = 0;
};

}
