/*
 * Counts the time left down on each update while the timer runs and is not paused, and notifies
 * observers of the changes. It does not stop at zero but goes on into negative time until someone
 * stops it.
 */
#include "binding/scene/ObservableTimer.h"

#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

void ObservableTimer::Describe(TypeBuilder<ObservableTimer>& type) {
    type.Property("IsRunning", &ObservableTimer::isRunning)
        .Property("IsPaused", &ObservableTimer::isPaused)
        .Field("totalTimeSeconds", &ObservableTimer::totalTimeSeconds)
        .Field("timeLeftSeconds", &ObservableTimer::timeLeftSeconds)
        .Property("TotalTimeSeconds", &ObservableTimer::Total, &ObservableTimer::StoreTotalTime)
        .Property("TimeLeftSeconds", &ObservableTimer::Left, &ObservableTimer::StoreTimeLeft)
        .Property("TotalTimeString", &ObservableTimer::TotalText)
        .Property("TimeLeftString", &ObservableTimer::LeftText)
        .Property("TimerProgress", &ObservableTimer::ShareLeft)
        .Property("IsOvertime", &ObservableTimer::IsOver);
}

void ObservableTimer::StoreTotalTime(float value) {
    if (totalTimeSeconds.Set(this, value, "TotalTimeSeconds")) NotifyPropertyChanged("TotalTimeString");
}

void ObservableTimer::StoreTimeLeft(float value) {
    if (!timeLeftSeconds.Set(this, value, "TimeLeftSeconds")) return;
    // Rounding down rather than towards zero makes the step below zero count: 0.5 gives 0 and -0.5
    // gives -1, where plain truncation gives 0 for both. The text is thus announced once per full
    // second, not on each update.
    int fullSecond = Truncated(std::floor(value));
    if (std::exchange(lastFullSecond, fullSecond) != fullSecond) NotifyPropertyChanged("TimeLeftString");
}

/// Hours and the sign are dropped.
static std::string MinutesAndSeconds(float seconds) {
    // Rounding to milliseconds first absorbs small float errors: 59.9996 shows as "01 : 00", not
    // "00 : 59". From 3725 seconds, 125 remain without the hour, shown as "02 : 05".
    const double rounded = std::round(std::abs(double{seconds}) * 1000) / 1000;
    const int whole = static_cast<int>(std::fmod(rounded, 3600));
    char text[16];
    std::snprintf(text, sizeof text, "%02d : %02d", whole / 60, whole % 60);
    return text;
}

std::string ObservableTimer::TotalText() const { return MinutesAndSeconds(totalTimeSeconds); }
std::string ObservableTimer::LeftText() const { return MinutesAndSeconds(timeLeftSeconds); }

float ObservableTimer::ShareLeft() const {
    // A total of zero would divide by zero. 15 of 60 seconds give 0.25, and overtime stays at 0.
    return totalTimeSeconds == 0 ? 0 : Clamp01(timeLeftSeconds / totalTimeSeconds);
}

static void Note(const Ref<ObservableTimer>& timer, std::string_view what) {
    Console::Log(Log::Class(timer->GetType(), what), timer);
}

// Leaves the time as it is, so it also resumes a paused timer; a new countdown needs ResetTimer.
void ObservableTimer::StartTimer() {
    Note(Self(), "started.");
    SetIsRunning(true);
    SetIsPaused(false);
}

void ObservableTimer::StopTimer() {
    Note(Self(), "stopped.");
    SetIsRunning(false);
}

void ObservableTimer::PauseTimer() {
    Note(Self(), "paused.");
    SetIsPaused(true);
}

// Does not touch isRunning: a running timer goes on from the new time, a stopped one waits for
// StartTimer.
void ObservableTimer::ResetTimer(float time) {
    Note(Self(), "reset (" + Value(time).ToText() + ").");
    SetTimeLeftSeconds(time);
    SetTotalTimeSeconds(time);
    SetIsPaused(false);
}

void ObservableTimer::Update() {
    if (!isRunning || isPaused) return;
    float before = timeLeftSeconds;
    StoreTimeLeft(before - Clock::DeltaTime());
    // Comparing with the time before logs only the crossing: from 0.01 to -0.01 it is noted, and
    // on later updates the earlier time is no longer above zero.
    if (before > 0 && timeLeftSeconds <= 0) Note(this, "time ran out.");
}

}
