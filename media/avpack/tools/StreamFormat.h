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

}  // namespace Norvale::Avpack
