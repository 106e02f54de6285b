#pragma once

#include "media/avpack/pspacket/PsPackaging.h"
#include "media/common/ZediPs.h"

namespace Norvale::Avpack {

// The ZEDI layout: the pictures like the standard one's, the sound as it comes.
class CZediPsPacket final : public IPSPackaging {
  public:
    bool isCarried(const SGFrameInfo& frame) const override;
    size_t Packet_I_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;
    size_t Packet_P_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;
    size_t Packet_Audio_frame(const SGFrameInfo& frame, std::span<uint8_t> out) override;

  private:
    Media::ZediPs m_writer;
};

}  // namespace Norvale::Avpack
