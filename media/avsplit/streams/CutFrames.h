#pragma once

#include <memory>
#include <optional>

#include "media/avsplit/es/ESParser.h"
#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/streams/FrameCollector.h"
#include "media/avsplit/streams/PictureTimes.h"

namespace Norvale::Avsplit {

// Joins the payloads of a video stream's packets and cuts them into whole pictures, wherever these
// begin. H.264, MPEG-4 and SVAC; others give no pictures, but H.265 does with a parser from
// outside.
class CCutFrames {
  public:
    // Gets the pictures with all that their bytes say. They stay until ReleaseFrames.
    void SetFrameListener(IFrameCallBack* listener) { m_framListener = listener; }

    // The codec that the container names, as SP_ENCODE_VIDEO_TYPE; 0: none. Another one than before
    // ends the open picture once the payload confirms it.
    void SetEncodeType(int type) { m_frameEncodeType = type; }
    int GetEncodeType() const { return m_pEsParser ? m_pEsParser->GetEncodeType() : 0; }

    // Goes on with a stream that `parser` has read so far.
    void SetParser(std::shared_ptr<CESParser> parser) { m_pEsParser = std::move(parser); }

    // `times` are the packet's; none for further pieces of it.
    void InsertVideoPayload(std::span<const unsigned char> payload,
                            const std::optional<Told>& times);
    // The stream has ended, and with it the last picture.
    void FlushBuffer();
    // Drops what was collected.
    void Clear();
    void ReleaseFrames() { m_frames.Release(); }

    // Whether the picture behind the one that is being delivered begins in front of the last
    // packet.
    bool IsNextInFront() const { return m_times.isInFront(m_taken); }

  private:
    void CutPictures(size_t payloadStart);
    void EndPicture(size_t end);
    void Deliver(size_t end, SP_FRAME_INFO& frame);

    std::shared_ptr<CESParser> m_pEsParser;
    int m_frameEncodeType = 0;
    IFrameCallBack* m_framListener = nullptr;

    FrameCollector m_frames;
    int64_t m_taken = 0;  // bytes of the pictures so far
    PictureTimes m_times;
    size_t m_searched = 0;         // start codes before it are done with
    bool m_holdsPicture = false;   // among what was collected since the last picture or field
    size_t m_fieldEnd = 0;         // of a field that waits for the other one
    SP_FRAME_INFO m_firstField{};  // what it says
    SP_FRAME_INFO m_prevIframeInfo{};
};

}  // namespace Norvale::Avsplit
