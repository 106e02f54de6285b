#pragma once

#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/streams/FrameCollector.h"
#include "media/avsplit/streams/PackStream.h"
#include "media/avsplit/streams/PesPacket.h"
#include "media/common/NvpsFormat.h"

namespace Norvale::Avsplit {

// The platform's variant of the MPEG-2 program stream (media/common/NvpsFormat.h): each pack is one
// frame, which the last program map describes.
class CNVPSStream : public CPackStream, public CFrameHelper {
  public:
    int GetType() override { return SP_STREAM_TYPE_NVPS; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
    void DoInit() override { m_frames.Release(); }
    void DoCallBack(SP_FRAME_INFO* pack) override;

  private:
    // The time of day that a stream has, which its packets move on.
    struct Clock {
        uint32_t now = 0;   // in 45 kHz ticks
        uint32_t last = 0;  // what `date` belongs to
        SP_TIME date{};

        void read(const CPESPacket& packet);
        void stamp(SP_FRAME_INFO& frame);
    };

    void ParsePsMap(std::span<const unsigned char> map, bool isVideo);
    void DescribeVideo(SP_FRAME_INFO& frame);
    void DescribeAudio(SP_FRAME_INFO& frame);

    bool m_bKeyFrame = false;  // a map stood in front of the next picture
    Media::Nvps::VideoDescriptor m_VideoESInfo{};
    Media::Nvps::AudioDescriptor m_AudioESInfo{};
    Clock m_videoClock;
    Clock m_audioClock;
    FrameCollector m_frames;
};

// Files of it: frames are read back without the packets' headers.
class CNVPSFile : public CFileParseBase {
  public:
    CNVPSFile() : CFileParseBase(std::make_unique<CNVPSStream>()) {}

    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override;

  private:
    FrameReader m_payload{m_fileForReadData};
};

}  // namespace Norvale::Avsplit
