#include "media/avsplit/raw/OldAudioBlock.h"

#include "media/common/Bytes.h"
#include "media/common/NavFormat.h"

namespace Norvale::Avsplit {

bool buildOldAudioBlock(CLogicData& window, int start, OldAudioHead head, SP_FRAME_INFO& frame) {
    const unsigned char* fields = window.GetData(start, head);
    if (!fields) return false;
    int type = fields[4], rateCode = fields[5], dataLength = Media::readLe16(fields + 6);
    int behind = window.AtEnd() ? 0 : 4;
    if (window.Size() - start < head + dataLength + behind) return false;

    frame.frameLen = head + dataLength;
    frame.streamLen = dataLength;
    frame.framePointer = window.GetData(start, frame.frameLen);
    if (!frame.framePointer) return false;
    frame.streamPointer = frame.framePointer + head;
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.frameEncodeType = type;
    frame.channels = 1;
    const auto& rates = Media::Nav::kSampleRates;
    size_t code = static_cast<size_t>(rateCode);
    frame.samplesPerSec = static_cast<int>(code < rates.size() ? rates[code] : rates[0]);
    bool eightBits = type == SP_ENCODE_AUDIO_PCM || type == SP_ENCODE_AUDIO_TALK;
    frame.bitsPerSample = eightBits ? 8 : 16;
    return true;
}

}  // namespace Norvale::Avsplit
