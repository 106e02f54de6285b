#pragma once

#include <string_view>

#include "media/avpack/core/Frame.h"
#include "media/common/Annexb.h"
#include "media/common/AviFormat.h"
#include "media/common/PsFormat.h"
#include "media/common/TsMuxer.h"

// Which pictures a container can carry.
namespace Norvale::Avpack {

namespace Ps = Media::Ps;
using Media::TsVideo;

// What the containers call an encoding. One without a name for it can't carry it: no reader would
// know the pictures again.
struct VideoCodec {
    uint32_t encode;               // SG_ENCODE_VIDEO_TYPE
    TsVideo ts = TsVideo::kNone;   // stream type
    Ps::VideoType ps = Ps::kNone;  // stream type
    uint32_t avi = 0, asf = 0;     // compression
    std::string_view mkv = {};     // codec id, which ends with a zero
    bool mp4 = false, flv = false;
};

inline constexpr std::string_view kMkvH264{"V_MPEG4/ISO/AVC", 16}, kMkvMpeg4{"V_MPEG4/ISO/ASP", 16};

inline constexpr uint32_t kCodeXvid = Media::riffCode("XVID"), kCodeM4s2 = Media::riffCode("M4S2"),
                          kCodeH264 = Media::riffCode("H264"), kCodeHevc = Media::riffCode("HEVC"),
                          kCodeMjpg = Media::riffCode("MJPG");

inline constexpr VideoCodec kVideoCodecs[] = {
    {SG_ENCODE_VIDEO_MPEG4, TsVideo::Mpeg4, Ps::kMpeg4, kCodeXvid, kCodeM4s2, kMkvMpeg4, true},
    {SG_ENCODE_VIDEO_HI_H264, TsVideo::H264, Ps::kH264, kCodeH264, kCodeH264, kMkvH264, true, true},
    {SG_ENCODE_VIDEO_NV_H264, TsVideo::H264, Ps::kH264, kCodeH264, kCodeH264, kMkvH264, true, true},
    {SG_ENCODE_VIDEO_STD_H264, TsVideo::H264, Ps::kH264, kCodeH264, kCodeH264, kMkvH264},
    {SG_ENCODE_VIDEO_HIK_H264, TsVideo::H264, Ps::kH264, kCodeH264, kCodeH264, kMkvH264},
    {SG_ENCODE_VIDEO_NV_H265, TsVideo::H265, Ps::kH265, kCodeHevc},
    {SG_ENCODE_VIDEO_MPEG2, TsVideo::Mpeg2, Ps::kMpeg2},
    {SG_ENCODE_VIDEO_SVAC, TsVideo::kNone, Ps::kSvac},
    {SG_ENCODE_VIDEO_JPEG, TsVideo::kNone, Ps::kNone, kCodeMjpg, kCodeMjpg, {}, true},
};

// Without any name for an encoding that isn't in the table.
constexpr VideoCodec videoCodec(uint32_t encode) {
    for (const VideoCodec& codec : kVideoCodecs)
        if (codec.encode == encode) return codec;
    return {encode};
}

// The same for a picture in a transport or program stream. Sources that leave the codec open mostly
// hold H.264, which its key pictures tell.
inline VideoCodec streamCodec(const SGFrameInfo& picture) {
    constexpr int kSps = 7;
    const bool isOpen = picture.frame_encode == SG_ENCODE_VIDEO_UNKNOWN && isKeyPicture(picture);
    const bool isH264 = isOpen && !Media::findH264Unit(bytesOf(picture), kSps).empty();
    return videoCodec(isH264 ? uint32_t{SG_ENCODE_VIDEO_HI_H264} : picture.frame_encode);
}

// What the map of a program stream calls sound that comes as it is; 0 when it has no name for it.
constexpr Ps::AudioType soundType(uint32_t encode) {
    switch (encode) {
        case SG_ENCODE_AUDIO_AAC:
            return Ps::kAac;
        case SG_ENCODE_AUDIO_MP2:
        case SG_ENCODE_AUDIO_MP3:
            return Ps::kLayer2;
        case SG_ENCODE_AUDIO_G722_1:
            return Ps::kG722;
        case SG_ENCODE_AUDIO_G711U:
            return Ps::kG711U;
        case SG_ENCODE_AUDIO_G711A:
        case SG_ENCODE_AUDIO_UNKNOWN:  // who tells none mostly has that
        case UINT32_MAX:               // from program streams without a map
            return Ps::kG711A;
        default:
            return {};
    }
}

inline bool carries(unsigned container, const SGFrameInfo& picture) {
    const VideoCodec codec = videoCodec(picture.frame_encode);
    switch (container) {
        case SG_STREAM_TYPE_TS:
            return streamCodec(picture).ts != TsVideo::kNone;
        case SG_STREAM_TYPE_PS:
        case SG_STREAM_TYPE_GAYSPS:
            return streamCodec(picture).ps;
        case SG_STREAM_TYPE_AVI:  // readers find out an unknown codec by its pictures
            return codec.avi || picture.frame_encode == SG_ENCODE_VIDEO_UNKNOWN;
        case SG_STREAM_TYPE_ASF:
        case SG_STREAM_TYPE_STREAM_ASF:
            return codec.asf;
        case SG_STREAM_TYPE_MKV:
            return !codec.mkv.empty();
        case SG_STREAM_TYPE_MP4:
        case SG_STREAM_TYPE_MP4_NOSEEK:
        case SG_STREAM_TYPE_MP4_64:
        case SG_STREAM_TYPE_MOV:
        case SG_STREAM_TYPE_MOV_64:
        case SG_STREAM_TYPE_3GP:
            return codec.mp4;
        case SG_STREAM_TYPE_FLV:
        case SG_STREAM_TYPE_STREAM_FLV:
            return codec.flv;
        default:  // the platform's own ones name more; RTP and WAV judge for themselves
            return true;
    }
}

}  // namespace Norvale::Avpack
