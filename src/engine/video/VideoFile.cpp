/*
 * Decodes a video with FFmpeg, through two separate readers of the same file: one for pictures,
 * one for sound. GoTo pulls pictures from DecodeNext into a pair of frames, and Show converts the
 * present one to upright RGBA rows for the texture. DecodeSound works through the sound in slices
 * of time and leaves the samples for TakeSound. Pictures move forward only, so going back needs
 * SeekTo first.
 */
#include "engine/video/VideoFile.h"

#include "engine/core/Exceptions.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/RenderTexture.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

// Gives an opened file whose streams are known. The constructor calls it once for the pictures and
// again for the sound.
Media<AVFormatContext> VideoFile::Open(const std::string& path) {
    av_log_set_level(AV_LOG_QUIET);
    AVFormatContext* opened = nullptr;
    // It reads this one file: no playlists, and nothing that lies elsewhere.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,ogg,avi,mpegts", 0);
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    // The prefix keeps a colon in the path from being read as the name of a protocol.
    int result = avformat_open_input(&opened, ("file:" + path).c_str(), nullptr, &options);
    // Freed before the result is checked, so that an exception doesn't leak it.
    av_dict_free(&options);
    CheckMedia(result);
    Media<AVFormatContext> format(opened);
    CheckMedia(avformat_find_stream_info(format.get(), nullptr));
    return format;
}

// The matrix moved from the stream to its codec parameters in libavformat 61. Null when the stream
// has none.
static const uint8_t* MatrixOf(const AVStream& stream) {
#if LIBAVFORMAT_VERSION_MAJOR < 61
    return av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
#else
    const AVCodecParameters& film = *stream.codecpar;
    auto* matrix = av_packet_side_data_get(film.coded_side_data, film.nb_coded_side_data, AV_PKT_DATA_DISPLAYMATRIX);
    return matrix ? matrix->data : nullptr;
#endif
}

/// Phones write pictures as their camera lies, and beside them how the phone was held.
static int TurnsOf(const AVStream& stream) {
    const uint8_t* matrix = MatrixOf(stream);
    const double angle = matrix ? av_display_rotation_get(reinterpret_cast<const int32_t*>(matrix)) : 0;
    // FFmpeg measures against the clock, hence the minus: -90 degrees become 1 turn, and 90 become
    // -1, which the mask makes 3. A matrix without a rotation gives NaN and counts as upright.
    return std::isfinite(angle) ? static_cast<int>(std::lround(-angle / 90)) & 3 : 0;
}

VideoFile::VideoFile(const std::string& path, int audioTrack) : format(Open(path)) {
    index = av_find_best_stream(format.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    if (index < 0) throw FormatException("There are no pictures in it");
    AVStream* stream = format->streams[index];
    codec = OpenCodec(*stream, 2);
    width = codec->width;
    height = codec->height;
    if (width < 1 || height < 1 || width > MaxPictureSide || height > MaxPictureSide)
        throw FormatException("Its pictures have no size that could be shown");
    turns = TurnsOf(*stream);
    // A quarter turn lays the picture on its side, so callers see the upright size.
    if (turns % 2) std::swap(width, height);

    const AVRational guess = av_guess_frame_rate(format.get(), stream, nullptr);
    // Without a usable guess the 25 of the base class stays.
    if (guess.num > 0 && guess.den > 0) rate = av_q2d(guess);
    // Streams needn't begin at 0. TimeOf subtracts this and SeekTo adds it, so callers count from
    // 0.
    if (stream->start_time != AV_NOPTS_VALUE)
        start = static_cast<double>(stream->start_time) * av_q2d(stream->time_base);
    if (stream->duration > 0) length = static_cast<double>(stream->duration) * av_q2d(stream->time_base);
    else if (format->duration > 0) length = static_cast<double>(format->duration) / AV_TIME_BASE;
    // Put this way round, the comparison turns away NaN as well as 0.
    if (!(length > 0) || !std::isfinite(length)) throw FormatException("It doesn't say how long it is");

    // The number rises at sound streams only: with streams of video, sound, sound, track 1 gives
    // index 2. A track of -1 matches none.
    for (unsigned i = 0, number = 0; i < format->nb_streams && soundIndex < 0; i++)
        if (format->streams[i]->codecpar->codec_type == AVMEDIA_TYPE_AUDIO && static_cast<int>(number++) == audioTrack)
            soundIndex = static_cast<int>(i);
    if (soundIndex < 0) return;
    // A second reader lets the sound run to its end while the picture reader stays at the start.
    // If this fails, the video plays on without sound.
    try {
        soundFormat = Open(path);
        track = std::make_unique<SoundTrack>(*soundFormat->streams[soundIndex]);
    } catch (const FormatException& e) {
        StaySilent(e);
    }
}

VideoFile::~VideoFile() { sws_freeContext(converter); }

void VideoFile::StaySilent(const Exception& reason) {
    Console::Warning("A video has no sound: " + reason.Message());
    track = nullptr;
}

bool VideoFile::CanSeek() const { return format->pb && format->pb->seekable & AVIO_SEEKABLE_NORMAL; }

// Takes at least one packet a call, even for 0 seconds, so repeated calls come to an end. True
// also when there is no track or it has just failed.
bool VideoFile::DecodeSound(double seconds) {
    if (!track) return true;
    const double end = Clock::RealTime() + seconds;
    try {
        do {
            // A read error counts as the end too: what was decoded until then is kept.
            if (av_read_frame(soundFormat.get(), packet.get()) < 0) {
                samples = track->Finish();
                track = nullptr;
                soundFormat = nullptr;
                return true;
            }
            if (packet->stream_index == soundIndex) track->Take(packet.get());
            av_packet_unref(packet.get());
        } while (Clock::RealTime() < end);
    } catch (const FormatException& e) {
        StaySilent(e);
    }
    return !track;
}

double VideoFile::TimeOf(const AVFrame& picture) const {
    if (picture.best_effort_timestamp == AV_NOPTS_VALUE) return 0;
    return static_cast<double>(picture.best_effort_timestamp) * av_q2d(format->streams[index]->time_base) - start;
}

void VideoFile::SeekTo(double time) {
    const double unit = av_q2d(format->streams[index]->time_base);
    av_seek_frame(format.get(), index, static_cast<int64_t>((time + start) / unit), AVSEEK_FLAG_BACKWARD);
    // Drops pictures of the old place, and lets the decoder take packets again after it was
    // drained at the end.
    avcodec_flush_buffers(codec.get());
    hasPresent = hasNext = isAtEnd = false;
}

bool VideoFile::DecodeNext() {
    // Asks the decoder before feeding it, since one packet may yield several pictures or none yet.
    while (avcodec_receive_frame(codec.get(), next.get()) < 0) {
        if (isAtEnd) return false;
        if (av_read_frame(format.get(), packet.get()) < 0) {
            isAtEnd = true;
            // An empty packet makes the decoder give out the pictures it still holds; the loop
            // fetches those before it returns false.
            avcodec_send_packet(codec.get(), nullptr);
        } else {
            // What is broken in the middle leaves the picture before it for a moment.
            if (packet->stream_index == index) avcodec_send_packet(codec.get(), packet.get());
            av_packet_unref(packet.get());
        }
    }
    return true;
}

// Keeps the last picture that is due in `present` and the first later one in `next`. At 25 a
// second, going to 0.1 leaves 0.08 present and 0.12 waiting. At the end the last picture stays,
// and that is true as well.
bool VideoFile::GoTo(double time, double patience) {
    const double end = Clock::RealTime() + patience;
    for (;;) {
        if (!hasNext) hasNext = DecodeNext();
        // The first picture is taken whatever its time, so that there is something to show.
        if (!hasNext || (hasPresent && TimeOf(*next) > time + 1e-4)) return true;
        std::swap(present, next);
        hasPresent = true;
        hasNext = isShown = false;
        // Looked at after a picture was taken, so even a slow decoder gets on by one a call.
        if (Clock::RealTime() > end) return false;
    }
}

bool VideoFile::Show(RenderTexture& target) {
    if (isShown || !hasPresent) return false;
    isShown = true;
    const int width = present->width, height = present->height;
    // Reuses the converter while size and format stay the same, and otherwise frees it and makes
    // another.
    converter = sws_getCachedContext(converter, width, height, static_cast<AVPixelFormat>(present->format), width,
                                     height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!converter) return false;
    // It writes some pixels beyond the end of each row.
    const int room = (width + 31) / 16 * 16;
    converted.resize(static_cast<size_t>(room) * height);
    uint8_t* rows[] = {reinterpret_cast<uint8_t*>(converted.data()), nullptr, nullptr, nullptr};
    const int strides[] = {room * 4, 0, 0, 0};
    sws_scale(converter, present->data, present->linesize, 0, height, rows, strides);
    // From the lower left corner of the upright picture: where that is, and the steps to the right and up.
    const int bottom = (height - 1) * room, right = width - 1;
    // For a stored picture ABC over DEF and one turn, reading starts at F, goes up to C, then one
    // to the left for E and B, then D and A.
    const int corners[] = {bottom, bottom + right, right, 0}, steps[] = {1, -room, -1, room};
    const int across = steps[turns], up = steps[(turns + 1) % 4];
    const int uprightWidth = turns % 2 ? height : width, uprightHeight = turns % 2 ? width : height;
    pixels.clear();
    for (int row = 0; row < uprightHeight; row++) {
        const Color32* start = &converted[corners[turns] + row * up];
        // Leaves out the spare pixels of each row.
        if (turns == 0) pixels.insert(pixels.end(), start, start + width);
        else
            for (int column = 0; column < uprightWidth; column++) pixels.push_back(start[column * across]);
    }
    target.SetPixels(uprightWidth, uprightHeight, pixels);
    return true;
}

}
