#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

struct OggVorbis_File;

namespace merivo {

/// Decodes Ogg Vorbis, as nearly all sounds are, without the hundred libraries for everything else.
class VorbisFile {
public:
    /// None when it takes those to tell what the file is, or what is wrong with it. The bytes have to stay.
    static std::unique_ptr<VorbisFile> Open(std::string_view bytes);

    int Channels() const { return channels; }
    int Rate() const { return rate; }
    /// In samples of each channel, like all places here.
    size_t Length() const { return length; }

    /// Fills the values, and says how many it had: fewer at the end.
    size_t Read(std::span<int16_t> values);
    size_t Place() const;
    void GoTo(size_t place);

private:
    VorbisFile() = default;

    /// The bytes of a file as the library reads them.
    struct Bytes {
        std::string_view all;
        size_t at = 0;
    };
    struct Closing {
        void operator()(OggVorbis_File* file) const;
    };
    Bytes bytes;
    std::unique_ptr<OggVorbis_File, Closing> file;
    int channels = 0, rate = 0;
    size_t length = 0;
};

}
