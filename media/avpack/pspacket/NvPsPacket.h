#pragma once

#include <array>

#include "media/avpack/pspacket/CommonStart.h"
#include "media/avpack/pspacket/PsPackaging.h"
#include "media/common/PsWriter.h"

namespace Norvale::Avpack {

// The platform's variant of the program stream, whose map describes pictures and sound in full
// (media/common/NvpsFormat.h). The map comes with every I picture and every 25th frame of sound.
class CNvPsPacket final : public IPSPackaging {
  public:
    bool isCarried(const SGFrameInfo& frame) const override;
    size_t Packet_I_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;
    size_t Packet_P_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;
    size_t Packet_Audio_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;

  private:
    // What frames leave behind for the next ones. Each frame works on a copy, which counts once
    // the frame is written.
    struct Stream {
        uint32_t m_nFrameRate = 25;
        uint16_t m_nWidth = 352;
        uint16_t m_nHeight = 288;
        uint16_t m_nVideoEncode = SG_ENCODE_VIDEO_UNKNOWN;
        uint16_t m_nAudioEncode = SG_ENCODE_AUDIO_UNKNOWN;
        uint32_t m_nSampleRate = 16000;
        uint16_t m_nBitPerSample = 16;
        uint16_t m_nChannels = 1;
        uint64_t m_nAudioPts = Media::kPsNvps.pts;
        Media::Steps soundSteps;
        CommonStart start;
        uint32_t m_AudioCount = 0;
        uint32_t m_VideoCount = 0;

        uint32_t dateOf(const SGFrameInfo& frame) const;
    };
    static constexpr size_t kMapSize = 64;
    static std::array<uint8_t, kMapSize> makeMap(const Stream& stream, uint32_t date);

    Stream m_stream;
    Media::PsWriter m_writer{Media::kPsNvps};
};

}  // namespace Norvale::Avpack
