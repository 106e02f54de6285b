#include "media/avpack/tools/StreamFormat.h"

#include "media/avpack/tools/EnumMap.h"

namespace Norvale::Avpack {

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
