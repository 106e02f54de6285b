#pragma once

#include <cstdint>
#include <span>

#include "media/avpack/include/sg_api.h"
#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avremux {

enum CONV_FRAME_TYPE {
    CONV_T_UNKNOWN = -1,
    CONV_T_IFRAME = 0,
    CONV_T_PFRAME = 1,
    CONV_T_BFRAME = 2,
    CONV_T_AUDIO = 3,
};

// What targets know of a frame. What its kind doesn't have is 0.
struct CONV_FRAME_INFO {
    int32_t frameRate;  // this and the size: only of I frames
    int32_t width;
    int32_t height;
    int32_t frameEncodeType;  // SP_ENCODE_..., whose numbers are also the packager's
    int32_t deinterlace;
    int32_t timestamp;  // ms
    int32_t samplesPerSec;
    int32_t bitsPerSample;
    int32_t channels;
    CONV_FRAME_TYPE eConvFrameType;
    uint16_t companyType;  // another maker's stream: its code and header length
    uint16_t tpstreamHeaderLength;
    SP_TIME frametime;
    int32_t bitrate;  // of sound
};

// One target of a conversion: takes the frames one by one and hands its bytes to its output.
class IStreamConv {
  public:
    virtual ~IStreamConv() = default;

    // False when the frame is refused; nothing of it was written then.
    virtual bool StreamConv(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) = 0;
    // Writes what belongs behind the last frame. No frames come after it.
    virtual void EndInput() {}
    // The index as it stands, to save a file whose writing breaks off; false when there is none. It
    // is good until the next call.
    virtual bool GetBackup(Avpack::SGOutputData&) { return false; }
};

}  // namespace Norvale::Avremux
