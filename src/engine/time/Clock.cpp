/*
 * Keeps the times of the current frame. Advance feeds two running clocks from the same seconds,
 * one scaled and stopped by a pause, the other raw, and the plain getters return what is stored.
 * RealTime and Now go past this and read a clock at each call, either the system's or one that was
 * put in.
 */
#include "engine/time/Clock.h"

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct Times {
    double time = 0, unscaledTime = 0, sceneStart = 0;
    float delta = 0, unscaledDelta = 0, scale = 1;
    int frames = 0;
    bool isPaused = false;
    std::function<double()> realTime;
    std::function<std::chrono::system_clock::time_point()> now;
};
PerRun<Times> times;

/// The machine may have run for weeks by then: in a float, such a time tells no parts of a second any more.
const auto appStart = std::chrono::steady_clock::now();

}

double Clock::Time() { return times->time; }
float Clock::DeltaTime() { return times->delta; }
double Clock::UnscaledTime() { return times->unscaledTime; }
float Clock::UnscaledDeltaTime() { return times->unscaledDelta; }
double Clock::TimeSinceSceneLoad() { return times->time - times->sceneStart; }
int Clock::FrameCount() { return times->frames; }
float Clock::TimeScale() { return times->scale; }
// Counts from the next Advance on; the delta of the present frame stays as it is.
void Clock::SetTimeScale(float value) { times->scale = value; }

double Clock::RealTime() {
    if (times->realTime) return times->realTime();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - appStart).count();
}

std::chrono::system_clock::time_point Clock::Now() {
    return times->now ? times->now() : std::chrono::system_clock::now();
}

void Clock::SetRealTime(std::function<double()> source) { times->realTime = std::move(source); }
void Clock::SetNow(std::function<std::chrono::system_clock::time_point()> source) { times->now = std::move(source); }

void Clock::BeginScene() { times->sceneStart = times->time; }

void Clock::SetPaused(bool value) { times->isPaused = value; }

void Clock::Advance(double seconds) {
    times->frames++;
    times->unscaledDelta = static_cast<float>(seconds);
    times->unscaledTime += seconds;
    // Must come after the unscaled sums and before the scaled ones. With 0.02 s at scale 0.5,
    // `time` gains 0.01, or nothing while paused, and `unscaledTime` gains 0.02 either way.
    if (times->isPaused) seconds = 0;
    times->delta = static_cast<float>(seconds * times->scale);
    times->time += seconds * times->scale;
}

}
