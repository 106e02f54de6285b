#pragma once

#include <optional>
#include <vector>

#include "media/avpack/asfpacket/AsfDataPacket.h"
#include "media/avpack/asfpacket/AsfHeader.h"
#include "media/avpack/core/Package.h"
#include "media/avpack/core/WorkBuffer.h"

namespace Norvale::Avpack {

// Writes ASF: a file, whose header is written once more at the end, or a stream, which is never
// revised. The first key frame begins it; what comes before is dropped, but tells a stream how its
// sound will be. Sound of another kind than the header's is left out. Frames follow one another at
// the frame rate, unless the source tells times.
class CAsfPacket final : public CPackage {
  public:
    CAsfPacket(unsigned type, const SGCreateParam* param);

    int Init() override;
    int Deinit() override { return Init(); }
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;

  private:
    struct File {
        uint64_t m_nFileOffset = 0;
        std::optional<AsfHeader> m_header;  // since the first key frame
        uint8_t m_nVFrameNum = 1;           // of the next frame
        uint8_t m_nAFrameNum = 1;
        uint64_t m_nDataPackets = 0;
        uint32_t m_nPlayDuration = 0;  // ms
        Media::PictureRate rate;
        Media::Steps pictureSteps, soundSteps;
        int64_t m_nCurVideoTime = 0;  // of the next picture, in 90 kHz ticks
        Media::SoundClock m_soundClock;
        std::optional<Media::Avi_WaveFormat> m_audio;  // told before a stream begins
        Media::Index_Entry m_CurKeyEntry{};
        std::vector<Media::Index_Entry> m_Index_Entry;  // the key frame of each second
    };

    bool isStream() const { return m_nType == SG_STREAM_TYPE_STREAM_ASF; }
    int drop();
    int InputVideoData(const SGFrameInfo& frame);
    int InputAudioData(const SGFrameInfo& frame);
    std::span<const uint8_t> cutConfig(std::span<const uint8_t>& frame) const;
    bool writeFrame(uint8_t* out, size_t headerSize, const AsfFrame& frame);
    void stepAudioTime(const Media::Avi_WaveFormat& format, uint64_t frameSize);

    File m_file;
    WorkBuffer m_outBuffer;
};

}  // namespace Norvale::Avpack
