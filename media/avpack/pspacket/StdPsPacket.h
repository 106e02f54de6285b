#pragma once

#include "media/avpack/pspacket/CommonStart.h"
#include "media/avpack/pspacket/PsPackaging.h"
#include "media/common/PsWriter.h"

namespace Norvale::Avpack {

// The standard program stream, with sound in MPEG audio layer II.
class CStdsPsPacket final : public IPSPackaging {
  public:
    bool isCarried(const SGFrameInfo& frame) const override;
    size_t Packet_I_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;
    size_t Packet_P_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;
    size_t Packet_Audio_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;

  private:
    Media::PsWriter m_writer{Media::kPsPackager};
    uint64_t m_nAudioPts = Media::kPsPackager.pts;
    Media::Steps m_soundSteps;
    CommonStart m_start;
    uint32_t m_nFrameRate = 25;  // this and the encoding are those of the last I picture
    uint32_t m_nVideoEncode = SG_ENCODE_VIDEO_UNKNOWN;
};

}  // namespace Norvale::Avpack
