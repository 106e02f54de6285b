#pragma once

#include "media/avsplit/framework/LogicData.h"
#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

// What every raw video stream says of a picture: the frame is the window's bytes from `start` on,
// and all of it is payload. False when memory runs out.
inline bool describePicture(CLogicData& window, int start, int length, SP_FRAME_INFO& frame) {
    frame.frameLen = frame.streamLen = length;
    frame.framePointer = frame.streamPointer = window.GetData(start, length);
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    return frame.framePointer != nullptr;
}

}  // namespace Norvale::Avsplit
