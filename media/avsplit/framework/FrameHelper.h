#pragma once

#include "media/avsplit/include/avsplit.h"
#include "media/common/Adts.h"

namespace Norvale::Avsplit {

inline bool isKeyFrame(const SP_FRAME_INFO& frame) {
    return frame.frameType == SP_FRAME_TYPE_VIDEO &&
           frame.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
}

// What a stream says only with its key frames.
inline void copyPictureFields(const SP_FRAME_INFO& from, SP_FRAME_INFO& to) {
    to.frameEncodeType = from.frameEncodeType;
    to.deinterlace = from.deinterlace;
    to.width = from.width;
    to.height = from.height;
    to.mediaFlag = from.mediaFlag;
    to.frameRate = from.frameRate;
}

// Remembers a key frame, or completes any other frame from the one before. What a container may
// also say of the play rate comes along on request.
inline void fillFromKeyFrame(SP_FRAME_INFO& keyFrame, SP_FRAME_INFO& frame,
                             bool withRateValues = false) {
    if (isKeyFrame(frame)) {
        keyFrame = frame;
        return;
    }
    copyPictureFields(keyFrame, frame);
    if (!withRateValues) return;
    frame.rateValue = keyFrame.rateValue;
    frame.rateDenominator = keyFrame.rateDenominator;
}

// What AAC says of itself: many containers have the same numbers for all of it.
inline void describeAac(const Media::AacConfig& config, SP_FRAME_INFO& frame) {
    if (const uint32_t rate = Media::kAacRates[config.rateIndex])
        frame.samplesPerSec = static_cast<int>(rate);
    if (config.channels) frame.channels = config.channels;
}

// Completes frames from the last key frame and counts them. A base or member of analyzers. Key
// frames that don't tell their rate have 25 pictures a second.
class CFrameHelper {
  public:
    virtual ~CFrameHelper() = default;

    int fillPFrameByKeyFrameInfo(SP_FRAME_INFO& frame) {
        if (isKeyFrame(frame) && frame.frameRate < 1) frame.frameRate = 25;
        fillFromKeyFrame(m_prevIframeInfo, frame);
        return 0;
    }

    const SP_FRAME_INFO& KeyFrame() const { return m_prevIframeInfo; }  // the last; zero before one

    int m_nVideoFrameNumber = 0;
    int m_nAudioFrameNumber = 0;

  private:
    SP_FRAME_INFO m_prevIframeInfo{};
};

}  // namespace Norvale::Avsplit
