#pragma once

#include <ctime>
#include <optional>

#include "media/avpack/core/Package.h"
#include "media/avpack/tools/DynamicBuffer.h"

namespace Norvale::Avpack {

// Writes the platform's own frame container (media/common/NavFormat.h): each frame becomes a unit
// of its own, delivered in one piece.
class CNavPacket final : public CPackage {
  public:
    using CPackage::CPackage;

    int Init() override { return SG_ERR_NOERR; }
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;  // starts the clock
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, Memory::CPacket& packet) override;
    int CreateTailer(const SGTailerInfo*, unsigned) override { return SG_ERR_NOERR; }

  private:
    // What frames leave behind for the next ones. Each frame works on a copy, which counts once
    // the frame is written.
    struct Stream {
        bool m_bVideo = false;  // an I or JPEG picture was seen, which gave what follows
        uint32_t m_nVEncodeType = 0;
        uint32_t m_nDeinterlace = 0;
        uint32_t m_nWidth = 0;
        uint32_t m_nHeight = 0;
        uint32_t m_nFrameRate = 0;
        uint32_t m_nVFrameNum = 1;            // of the next picture
        uint32_t m_nAFrameNum = 1;            // of the next audio or data frame
        uint32_t m_nTimeOffset = 0;           // the last time stamp that came from the frame rate
        time_t m_nBaseTime = 0;               // when the stream began; 0: unknown
        std::optional<uint32_t> m_nLastTime;  // what the last picture told, in ms
        int64_t m_nPassed = 0;                // since the second of the first one, in ms
        time_t m_nCurTime = 0;
    };
    struct Head;

    int write(const SGFrameInfo* frame, Memory::CPacket* packet);
    int describeVideo(const SGFrameInfo& frame, Stream& stream, Head& head) const;
    static void follow(const SGFrameInfo& picture, Stream& stream);
    void describeOther(const SGFrameInfo& frame, Stream& stream, Head& head) const;
    static void addRecords(const SGFrameInfo& frame, const Stream& stream, Head& head);

    Stream m_stream;
    uint32_t m_nFrameLength = 0;  // of the last frame
    CDynamicBuffer m_dynamicBuffer;
};

}  // namespace Norvale::Avpack
