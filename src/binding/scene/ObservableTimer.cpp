#include "binding/scene/ObservableTimer.h"

#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

void ObservableTimer::Describe(TypeBuilder<ObservableTimer>& type) {
    type.Field("isRunning", &ObservableTimer::isRunning)
        .Field("isPaused", &ObservableTimer::isPaused)
        .Field("totalTimeSeconds", &ObservableTimer::totalTimeSeconds)
        .Field("timeLeftSeconds", &ObservableTimer::timeLeftSeconds)
        .Property("IsRunning", &ObservableTimer::IsRunning, &ObservableTimer::SetIsRunning)
        .Property("IsPaused", &ObservableTimer::IsPaused, &ObservableTimer::SetIsPaused)
        .Property("TotalTimeSeconds", &ObservableTimer::TotalTimeSeconds, &ObservableTimer::SetTotalTimeSeconds)
        .Property("TimeLeftSeconds", &ObservableTimer::TimeLeftSeconds, &ObservableTimer::SetTimeLeftSeconds)
        .Property("TotalTimeString", &ObservableTimer::TotalTimeString)
        .Property("TimeLeftString", &ObservableTimer::TimeLeftString)
        .Property("TimerProgress", &ObservableTimer::TimerProgress)
        .Property("IsOvertime", &ObservableTimer::IsOvertime);
}

void ObservableTimer::SetTotalTimeSeconds(float value) {
    if (totalTimeSeconds.Set(this, value, "TotalTimeSeconds")) NotifyPropertyChanged("TotalTimeString");
}

void ObservableTimer::SetTimeLeftSeconds(float value) {
    if (!timeLeftSeconds.Set(this, value, "TimeLeftSeconds")) return;
    int fullSecond = static_cast<int>(std::floor(value));
    if (std::exchange(lastFullSecond, fullSecond) != fullSecond) NotifyPropertyChanged("TimeLeftString");
}

/// Hours and the sign are dropped.
static std::string MinutesAndSeconds(float seconds) {
    long long whole = std::llround(std::abs(double{seconds}) * 1000) / 1000;
    char text[16];
    std::snprintf(text, sizeof text, "%02d : %02d", static_cast<int>(whole / 60 % 60), static_cast<int>(whole % 60));
    return text;
}

std::string ObservableTimer::TotalTimeString() const { return MinutesAndSeconds(totalTimeSeconds); }
std::string ObservableTimer::TimeLeftString() const { return MinutesAndSeconds(timeLeftSeconds); }

float ObservableTimer::TimerProgress() const {
    return totalTimeSeconds == 0 ? 0 : Clamp01(timeLeftSeconds / totalTimeSeconds);
}

void ObservableTimer::StartTimer() {
    Console::Log(Log::Class(GetType(), "started."), this);
    SetIsRunning(true);
    SetIsPaused(false);
}

void ObservableTimer::StopTimer() {
    Console::Log(Log::Class(GetType(), "stopped."), this);
    SetIsRunning(false);
}

void ObservableTimer::PauseTimer() {
    Console::Log(Log::Class(GetType(), "paused."), this);
    SetIsPaused(true);
}

void ObservableTimer::ResetTimer(float seconds) {
    Console::Log(Log::Class(GetType(), "reset (" + Value(seconds).ToText() + ")."), this);
    SetTimeLeftSeconds(seconds);
    SetTotalTimeSeconds(seconds);
    SetIsPaused(false);
}

void ObservableTimer::Update() {
    if (!isRunning || isPaused) return;
    float before = timeLeftSeconds;
    SetTimeLeftSeconds(before - Clock::DeltaTime());
    if (before > 0 && timeLeftSeconds <= 0) Console::Log(Log::Class(GetType(), "time ran out."), this);
}

}
