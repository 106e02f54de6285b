#include "media/avsplit/streams/OldRecorderStream.h"

namespace Norvale::Avsplit {

void OldRecorderStream::FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (!IsBorderAt(*window, frameStart + frame.frameLen)) frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
}

bool OldRecorderStream::TakeFrame(CLogicData& window, int start, int head, int payload,
                                  SP_FRAME_INFO& frame) {
    const int behind = window.AtEnd() ? 0 : 4;
    if (window.Size() - start < head + payload + behind) return false;
    unsigned char* bytes = window.GetData(start, head + payload);
    if (!bytes) return false;
    frame.framePointer = bytes;
    frame.streamPointer = bytes + head;
    frame.frameLen = head + payload;
    frame.streamLen = payload;
    return true;
}

}  // namespace Norvale::Avsplit
