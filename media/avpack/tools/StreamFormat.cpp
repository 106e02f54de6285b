#include "media/avpack/tools/StreamFormat.h"

#include "media/avpack/tools/EnumMap.h"

namespace Norvale::Avpack {

uint32_t pictureCode(uint32_t videoEncode, uint32_t mpeg4Code) {
    switch (videoEncode) {
        case SG_ENCODE_VIDEO_MPEG4:
            return mpeg4Code;
        case SG_ENCODE_VIDEO_HI_H264:
        case SG_ENCODE_VIDEO_NV_H264:
            return Media::riffCode("H264");
        case SG_ENCODE_VIDEO_JPEG:
            return Media::riffCode("MJPG");
        default:
            return 0;
    }
}

Media::Avi_WaveFormat waveFormat(const SGFrameInfo& frame) {
    Media::Avi_WaveFormat format{};
    format.wFormatTag = get_codec_id(frame.frame_encode);
    format.nChannels = static_cast<uint16_t>(frame.channels ? frame.channels : 1);
    format.nSamplesPerSec = frame.sample_rate;
    format.wBitsPerSample = static_cast<uint16_t>(frame.bit_per_sample ? frame.bit_per_sample : 16);
    // Only linear PCM counts its channels.
    const uint32_t bits = format.wBitsPerSample * (isPcm(format) ? format.nChannels : 1u);
    format.nBlockAlign = static_cast<uint16_t>(bits / 8);
    format.nAvgBytesPerSec = static_cast<uint32_t>(uint64_t{frame.sample_rate} * bits / 8);
    return format;
}

}  // namespace Norvale::Avpack
