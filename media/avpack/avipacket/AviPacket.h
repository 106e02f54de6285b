#pragma once

#include <optional>
#include <vector>

#include "media/avpack/avipacket/AviHdrlList.h"
#include "media/avpack/avipacket/WaitingFrames.h"
#include "media/avpack/core/Package.h"
#include "media/avpack/tools/DynamicBuffer.h"

namespace Norvale::Avpack {

// Writes AVI files: a video stream, which its first key picture begins, and an audio stream. Once
// it has grown past 1 GiB, a file goes on in further RIFFs (OpenDML).
class CAviPacket final : public CPackage {
  public:
    using CPackage::CPackage;

    int Init() override;
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;

  private:
    // One RIFF: its head, in the first one the headers, and the list of the media chunks.
    struct CAviRiff {
        // All that stands in front of the chunks takes `headSize` bytes.
        CAviRiff(uint64_t position, uint32_t headSize)
            : position(position), movi(headSize - 4), size(headSize) {}

        uint64_t position;  // in the file
        uint32_t movi;      // the list's type, from where indexes count
        uint32_t size;      // so far
        std::vector<Media::stdindex_entry> ix[2];
        std::vector<Media::Avi_Idx1Entry> idx1;  // of the first RIFF only

        bool isFirst() const { return position == 0; }
        bool hasRoomFor(uint64_t chunkSize) const;
    };

    bool isTaken(const SGFrameInfo& frame, std::optional<int64_t> time) const;
    int writeWaiting(bool isEnd);
    int write(const SGFrameInfo& frame, std::optional<int64_t> time);
    int fillGap(const SGFrameInfo& frame, int64_t time);
    int addFrame(const SGFrameInfo& frame, std::optional<int64_t> time);
    void addToIndexes(const SGFrameInfo& frame, AviStream stream, uint32_t offset);
    void endRiff();
    void writeStandardIndex(AviStream stream);
    void writeRiffHead();
    void writeHeaders(const CAviHdrlList& list);
    void writeMoviHead(uint32_t end);
    bool append(std::span<const uint8_t> bytes);
    bool appendIndex(std::span<const uint8_t> head, std::span<const uint8_t> entries);

    std::optional<CAviRiff> m_riff;  // from the header to the tailer
    CAviHdrlList m_hdrlList;
    WaitingFrames m_waiting;
    int64_t m_lastPicture = 0;      // its time in the file
    CDynamicBuffer m_outputBuffer;  // one chunk
};

}  // namespace Norvale::Avpack
