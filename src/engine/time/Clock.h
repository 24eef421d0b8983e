#pragma once

#include <chrono>
#include <functional>

namespace merivo {

/// The times of the present frame, in seconds; they stand still within it.
class Clock {
public:
    /// Since the start, as the app's time scale lets it pass.
    static double Time();
    static float DeltaTime();
    static double UnscaledTime();
    static float UnscaledDeltaTime();
    /// As `Time`, since a scene last took the place of all others; scenes that are added don't count.
    static double TimeSinceSceneLoad();
    static int FrameCount();
    static float TimeScale();
    static void SetTimeScale(float value);

    /// Since the app's start, and runs on within a frame. Stopwatches and what must hold outside the app's time use it.
    static double RealTime();
    /// The time of day, for stamps.
    static std::chrono::system_clock::time_point Now();

    /// Tests put their own clocks in place of the two above; none brings the real ones back.
    static void SetRealTime(std::function<double()> source);
    static void SetNow(std::function<std::chrono::system_clock::time_point()> source);

    // The engine's calls: once a frame, and before the first hook of a scene that was loaded alone.
    static void Advance(double seconds);
    static void BeginScene();
    /// `Time` stands still meanwhile. The unscaled one goes on: the network counts in it.
    static void SetPaused(bool value);

    static constexpr double FixedStep = 0.02;
};

/// Counts whole milliseconds of real time.
class Stopwatch {
public:
    Stopwatch() { Restart(); }
    void Restart() { start = Clock::RealTime(); }
    int64_t ElapsedMilliseconds() const {
        // 5 ms must not become 4.999999, which is what the difference of two readings often gives.
        return static_cast<int64_t>((Clock::RealTime() - start) * 1000 + 1e-3);
    }

private:
    double start;
};

}
