#pragma once

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

// What a stream says only with its key frames.
inline void copyPictureFields(const SP_FRAME_INFO& from, SP_FRAME_INFO& to) {
    to.frameEncodeType = from.frameEncodeType;
    to.deinterlace = from.deinterlace;
    to.width = from.width;
    to.height = from.height;
    to.mediaFlag = from.mediaFlag;
    to.frameRate = from.frameRate;
}

// Completes frames from the last key frame and counts them. A base or member of analyzers.
class CFrameHelper {
  public:
    virtual ~CFrameHelper() = default;

    int fillPFrameByKeyFrameInfo(SP_FRAME_INFO& frame) {
        if (frame.frameType == SP_FRAME_TYPE_VIDEO &&
            frame.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME) {
            if (frame.frameRate < 1) frame.frameRate = 25;
            m_prevIframeInfo = frame;
        } else {
            copyPictureFields(m_prevIframeInfo, frame);
        }
        return 0;
    }

    const SP_FRAME_INFO& KeyFrame() const { return m_prevIframeInfo; }  // the last; zero before one

    int m_nVideoFrameNumber = 0;
    int m_nAudioFrameNumber = 0;

  private:
    SP_FRAME_INFO m_prevIframeInfo{};
};

}  // namespace Norvale::Avsplit
