#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace merivo {

struct Samples {
    int channels = 1; ///< or 2, left before right
    int rate = 0;     ///< of each channel in a second
    std::vector<int16_t> values;

    float Length() const { return static_cast<float>(values.size()) / static_cast<float>(channels * rate); }
};

/// An hour in stereo would not fit.
constexpr size_t MostSamples = 128 << 20;

/// Throws a FormatException for what is no sound or too long.
Samples DecodeSound(std::string_view file);
/// The same for Ogg Vorbis, as nearly all sounds are, without the hundred libraries for everything else. None when it
/// takes those to tell what the file is, or what is wrong with it.
std::optional<Samples> DecodeVorbis(std::string_view file);

struct Sound {
    explicit Sound(const Samples& samples);
    ~Sound();
    Sound(const Sound&) = delete;

    /// From 0 to 1.
    float Loudness(float seconds) const;

    /// The mixer begins anew, and has none of them.
    static void LoseAll();

    const size_t size;   ///< in bytes
    unsigned buffer = 0; ///< the mixer's name for it; 0 once it was lost

private:
    std::vector<uint8_t> levels;
};

}
