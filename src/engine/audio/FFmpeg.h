#pragma once

// Only for source files that decode: it brings the decoding libraries' headers along.
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include "engine/core/LateFunction.h"

namespace merivo {

// These libraries bring a hundred others, and most starts of the app play nothing. So nobody links to them: within this
// namespace the names mean the functions below. One that is missing here is missed by the linker.
#define MERIVO_LATE(library, version, name) \
    inline constinit LateFunction<decltype(::name)> name{"lib" #library ".so." AV_STRINGIFY(version), #name};
#define MERIVO_AVUTIL(name) MERIVO_LATE(avutil, LIBAVUTIL_VERSION_MAJOR, name)
#define MERIVO_AVFORMAT(name) MERIVO_LATE(avformat, LIBAVFORMAT_VERSION_MAJOR, name)
#define MERIVO_AVCODEC(name) MERIVO_LATE(avcodec, LIBAVCODEC_VERSION_MAJOR, name)
#define MERIVO_SWRESAMPLE(name) MERIVO_LATE(swresample, LIBSWRESAMPLE_VERSION_MAJOR, name)
#define MERIVO_SWSCALE(name) MERIVO_LATE(swscale, LIBSWSCALE_VERSION_MAJOR, name)

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wignored-attributes" // hints for the compiler, of no use here
MERIVO_AVUTIL(av_channel_layout_default)
MERIVO_AVUTIL(av_dict_free)
MERIVO_AVUTIL(av_dict_set)
MERIVO_AVUTIL(av_display_rotation_get)
MERIVO_AVUTIL(av_frame_alloc)
MERIVO_AVUTIL(av_frame_free)
MERIVO_AVUTIL(av_freep)
MERIVO_AVUTIL(av_log_set_level)
MERIVO_AVUTIL(av_malloc)
MERIVO_AVUTIL(av_strerror)

MERIVO_AVFORMAT(av_find_best_stream)
MERIVO_AVFORMAT(av_guess_frame_rate)
MERIVO_AVFORMAT(av_read_frame)
MERIVO_AVFORMAT(av_seek_frame)
#if LIBAVFORMAT_VERSION_MAJOR < 61
MERIVO_AVFORMAT(av_stream_get_side_data)
#endif
MERIVO_AVFORMAT(avformat_alloc_context)
MERIVO_AVFORMAT(avformat_close_input)
MERIVO_AVFORMAT(avformat_find_stream_info)
MERIVO_AVFORMAT(avformat_open_input)
MERIVO_AVFORMAT(avio_alloc_context)
MERIVO_AVFORMAT(avio_context_free)

MERIVO_AVCODEC(av_packet_alloc)
MERIVO_AVCODEC(av_packet_free)
#if LIBAVFORMAT_VERSION_MAJOR >= 61
MERIVO_AVCODEC(av_packet_side_data_get)
#endif
MERIVO_AVCODEC(av_packet_unref)
MERIVO_AVCODEC(avcodec_alloc_context3)
MERIVO_AVCODEC(avcodec_find_decoder)
MERIVO_AVCODEC(avcodec_flush_buffers)
MERIVO_AVCODEC(avcodec_free_context)
MERIVO_AVCODEC(avcodec_open2)
MERIVO_AVCODEC(avcodec_parameters_to_context)
MERIVO_AVCODEC(avcodec_receive_frame)
MERIVO_AVCODEC(avcodec_send_packet)

MERIVO_SWRESAMPLE(swr_alloc_set_opts2)
MERIVO_SWRESAMPLE(swr_convert)
MERIVO_SWRESAMPLE(swr_free)
MERIVO_SWRESAMPLE(swr_get_out_samples)
MERIVO_SWRESAMPLE(swr_init)

MERIVO_SWSCALE(sws_freeContext)
MERIVO_SWSCALE(sws_getCachedContext)
MERIVO_SWSCALE(sws_scale)
#pragma GCC diagnostic pop

}
