/*
 * Lets libvorbisfile decode from bytes in memory, through callbacks that read and seek in a view
 * of them. Open accepts only simple files and returns none for others, so that the caller can turn
 * elsewhere. Read and GoTo then share the library's one position: reading goes on where the last
 * read or seek ended.
 */
#include "engine/audio/VorbisFile.h"

// Its own functions for files would stay unused.
#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <bit>
#include <cstring>

namespace merivo {

void VorbisFile::Closing::operator()(OggVorbis_File* file) const {
    // Frees what the library keeps inside; the struct itself came from new.
    ov_clear(file);
    delete file;
}

std::unique_ptr<VorbisFile> VorbisFile::Open(std::string_view bytes) {
    if (!bytes.starts_with("OggS")) return nullptr;
    constexpr ov_callbacks reading = {
        [](void* to, size_t size, size_t count, void* from) {
            auto& [all, at] = *static_cast<Bytes*>(from);
            // Cut short at the end of the bytes. The seek below keeps the position within them, as
            // substr would throw beyond.
            std::string_view piece = all.substr(at, size * count);
            std::memcpy(to, piece.data(), piece.size());
            at += piece.size();
            return piece.size() / size;
        },
        [](void* from, ogg_int64_t offset, int origin) {
            auto& [all, at] = *static_cast<Bytes*>(from);
            const auto size = static_cast<ogg_int64_t>(all.size());
            offset += origin == SEEK_CUR ? static_cast<ogg_int64_t>(at) : origin == SEEK_END ? size : 0;
            if (offset < 0 || offset > size) return -1;
            at = static_cast<size_t>(offset);
            return 0;
        },
        nullptr, [](void* from) { return static_cast<long>(static_cast<Bytes*>(from)->at); }};
    std::unique_ptr<VorbisFile> opened(new VorbisFile);
    opened->bytes.all = bytes;
    auto file = std::make_unique<OggVorbis_File>();
    // The library keeps the address of bytes, which holds because the object stays on the heap
    // while only its pointer moves. Until this succeeds the struct has the ordinary deleter, as
    // there is nothing to clear.
    if (ov_open_callbacks(&opened->bytes, file.get(), nullptr, 0, reading) != 0) return nullptr;
    opened->file.reset(file.release());
    const vorbis_info& info = *ov_info(opened->file.get(), -1);
    opened->channels = info.channels;
    opened->rate = static_cast<int>(info.rate);
    opened->length = static_cast<size_t>(std::max<ogg_int64_t>(ov_pcm_total(opened->file.get(), -1), 0));
    // Chained streams could each have another rate or number of channels, but one of each is
    // stored here.
    const bool isPlain = ov_streams(opened->file.get()) == 1 && info.channels <= 2 && opened->length > 0;
    return isPlain ? std::move(opened) : nullptr;
}

size_t VorbisFile::Read(std::span<int16_t> values) {
    constexpr bool isBigEndian = std::endian::native == std::endian::big;
    size_t done = 0;                                                                   // in bytes
    // One call gives only a small part, so this repeats until the values are full, the stream ends
    // or an error other than a hole comes. Holes add nothing to the bytes done.
    for (long count = 1; count > 0 || count == OV_HOLE; done += std::max(count, 0L)) { // a hole is a damaged piece
        int stream;
        count = ov_read(file.get(), reinterpret_cast<char*>(values.data()) + done,
                        static_cast<int>(values.size_bytes() - done), isBigEndian, sizeof(int16_t), 1, &stream);
    }
    return done / sizeof(int16_t);
}

size_t VorbisFile::Place() const { return static_cast<size_t>(std::max<ogg_int64_t>(ov_pcm_tell(file.get()), 0)); }

// Limited to the length, since the library refuses places beyond it and would stay where it was.
void VorbisFile::GoTo(size_t place) { ov_pcm_seek(file.get(), static_cast<ogg_int64_t>(std::min(place, length))); }

}
