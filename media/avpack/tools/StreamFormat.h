#pragma once

#include "media/avpack/include/sg_api.h"
#include "media/common/AviFormat.h"

// What AVI and ASF tell alike about the encoding of sound.
namespace Norvale::Avpack {

// Without the codec's own bytes. Sound that says nothing of itself is mono, 16 bits.
Media::Avi_WaveFormat waveFormat(const SGFrameInfo& frame);

inline bool isPcm(const Media::Avi_WaveFormat& format) {
    return format.wFormatTag == 1;
}
inline bool isG711(const Media::Avi_WaveFormat& format) {
    return format.wFormatTag == 6 || format.wFormatTag == 7;
}

// As it is stored. The format itself counts G.711 once it is decoded, and one channel of it.
inline uint32_t bytesPerSecond(const Media::Avi_WaveFormat& format) {
    return isPcm(format) ? format.nAvgBytesPerSec : format.nSamplesPerSec * format.nChannels;
}

// Whether sound can go under a header of that format. Some callers describe only the first frame,
// and some give G.711 the width of its samples once they are decoded.
inline bool fits(const Media::Avi_WaveFormat& format, SGFrameInfo frame) {
    if (isG711(format)) frame.bit_per_sample = format.wBitsPerSample;
    const Media::Avi_WaveFormat own = waveFormat(frame);
    return frame.sample_rate ? own == format : own.wFormatTag == format.wFormatTag;
}

}  // namespace Norvale::Avpack
