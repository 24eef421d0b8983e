#pragma once

namespace merivo {

/// Mixes what all sources play. Until the program asks for the loudspeakers it does so for nobody, in step with the
/// frames.
class Mixer {
public:
    /// Before the first sound. Where there are none, all stays as it was.
    static void OpenLoudspeakers();

    /// The engine's call, once a frame.
    static void Advance(double seconds);
    /// For those who talk to the mixing library themselves.
    static void Prepare();
};

}
