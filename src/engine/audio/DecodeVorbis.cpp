// Its own functions for files would stay unused.
#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <bit>
#include <cstring>

#include "engine/audio/Sound.h"

namespace merivo {

namespace {

/// The bytes of a file as the library reads them.
struct Bytes {
    std::string_view file;
    size_t at = 0;

    // Works like fread: it copies what is left, if that is less, and answers in whole items, 0 at
    // the end.
    static size_t Read(void* to, size_t size, size_t count, void* self) {
        auto& bytes = *static_cast<Bytes*>(self);
        std::string_view piece = bytes.file.substr(bytes.at, size * count);
        std::memcpy(to, piece.data(), piece.size());
        bytes.at += piece.size();
        return piece.size() / size;
    }
    static int Seek(void* self, ogg_int64_t offset, int origin) {
        auto& bytes = *static_cast<Bytes*>(self);
        const auto size = static_cast<ogg_int64_t>(bytes.file.size());
        offset += origin == SEEK_CUR ? static_cast<ogg_int64_t>(bytes.at) : origin == SEEK_END ? size : 0;
        // A refused target leaves the place as it was, so it stays between 0 and the size.
        if (offset < 0 || offset > size) return -1;
        bytes.at = static_cast<size_t>(offset);
        return 0;
    }
    static long Tell(void* self) { return static_cast<long>(static_cast<Bytes*>(self)->at); }
};

}

// Gives none for whatever it doesn't handle: other formats, more than two channels, or a length
// that is zero, unknown or too great.
std::optional<Samples> DecodeVorbis(std::string_view file) {
    if (!file.starts_with("OggS")) return {};
    Bytes bytes{file};
    OggVorbis_File opened;
    // The library keeps a pointer to the bytes, which therefore have to outlive it. It gets no
    // function for closing, as they only view the file.
    if (ov_open_callbacks(&bytes, &opened, nullptr, 0, {Bytes::Read, Bytes::Seek, nullptr, Bytes::Tell}) != 0)
        return {};
    std::unique_ptr<OggVorbis_File, int (*)(OggVorbis_File*)> closed(&opened, ov_clear);
    const vorbis_info& info = *ov_info(&opened, -1);
    const auto length = static_cast<size_t>(std::max<ogg_int64_t>(ov_pcm_total(&opened, -1), 0)) * info.channels;
    // Streams in a chain may differ in rate and channels, but one Samples has room for a single
    // pair.
    if (ov_streams(&opened) > 1 || info.channels > 2 || length == 0 || length > MostSamples) return {};

    Samples samples{info.channels, static_cast<int>(info.rate), std::vector<int16_t>(length)};
    constexpr bool isBigEndian = std::endian::native == std::endian::big;
    size_t done = 0;
    // A hole is negative and adds nothing, but the loop goes on behind it; other errors end it
    // with what was read so far.
    for (long count = 1; count > 0 || count == OV_HOLE; done += std::max(count, 0L)) { // a hole is a damaged piece
        int stream;
        // Counts in bytes, not values: 1000 values have room for 2000, and after 1500 of them 500
        // are left.
        count = ov_read(&opened, reinterpret_cast<char*>(samples.values.data()) + done,
                        static_cast<int>(length * sizeof(int16_t) - done), isBigEndian, sizeof(int16_t), 1, &stream);
    }
    if (done == 0) return {};
    samples.values.resize(done / sizeof(int16_t));
    return samples;
}

}
