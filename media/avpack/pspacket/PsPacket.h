#pragma once

#include <memory>

#include "media/avpack/core/Package.h"
#include "media/avpack/core/WorkBuffer.h"
#include "media/avpack/pspacket/PsPackaging.h"

namespace Norvale::Avpack {

// Writes an MPEG-2 program stream in the layout that its type names. The stream begins with an I
// picture or with sound; what the layout can't carry is dropped, which is no error.
class CPsPacket final : public CPackage {
  public:
    CPsPacket(unsigned type, const SGCreateParam* param);

    int Init() override { return SG_ERR_NOERR; }  // clocks run on through all outputs
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo*, unsigned) override { return SG_ERR_NOERR; }
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, Memory::CPacket& packet) override;  // delivers it too
    int CreateTailer(const SGTailerInfo*, unsigned) override { return SG_ERR_NOERR; }

  private:
    int write(const SGFrameInfo& frame, std::span<uint8_t> out, size_t& size);
    bool writeSound(const SGFrameInfo& sound, std::span<uint8_t> out, size_t& size);

    const std::unique_ptr<IPSPackaging> m_pPSPackage;
    bool m_bFirstIFrame = false;  // the stream has begun
    Media::SoundJoiner m_joiner;
    WorkBuffer m_buffer;
};

}  // namespace Norvale::Avpack
