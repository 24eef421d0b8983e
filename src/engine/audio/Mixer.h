#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace merivo {

/// Mixes what all sources play. Until the program asks for the loudspeakers it does so for nobody, in step with the
/// frames.
class Mixer {
public:
    /// The window's library has them. Where there are none, all stays as it was.
    static void OpenLoudspeakers();
    static void CloseLoudspeakers();

    /// Everything stands still, and goes on where it was.
    static bool IsPaused();
    static void SetPaused(bool value);
    /// The same while the app is put aside, whatever it asked for itself.
    static void SetAside(bool value);

    /// The engine's call, once a frame.
    static void Advance(double seconds);
    /// Gets what no loudspeaker does, left and right in turn: for tests that listen.
    static void SetListener(std::function<void(std::span<const int16_t>)> value);
};

}
