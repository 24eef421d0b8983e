#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace merivo {

struct Samples {
    int channels = 1; ///< or 2, left before right
    int rate = 0;     ///< of each channel in a second
    std::vector<int16_t> values;
    /// Of music there are no values, which would take ten megabytes, but its file: a `Voice` decodes it as it plays.
    std::shared_ptr<const std::string> file;
    size_t fileLength = 0; ///< in values

    /// Of each channel.
    size_t Count() const { return (file ? fileLength : values.size()) / static_cast<size_t>(channels); }
    float Length() const { return static_cast<float>(Count()) / static_cast<float>(rate); }
    size_t Bytes() const { return file ? file->size() : values.size() * sizeof(int16_t); }
};

/// An hour in stereo would not fit.
constexpr size_t MostSamples = 128 << 20;

/// Throws a FormatException for what is no sound or too long.
Samples DecodeSound(const std::shared_ptr<const std::string>& file);

}
