#pragma once

#include "media/avpack/core/Package.h"
#include "media/avpack/core/WorkBuffer.h"
#include "media/common/TsMuxer.h"

namespace Norvale::Avpack {

// Writes an MPEG-2 transport stream, from the first I picture on. Carries I and P pictures, AAC and
// MPEG audio; drops everything else, which is no error. What follows a dropped picture keeps its
// time.
class CTsPacket final : public CPackage {
  public:
    CTsPacket(unsigned type, const SGCreateParam* param)
        : CPackage(type, param), m_buffer(func_malloc, func_free) {}

    int Init() override { return SG_ERR_NOERR; }
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo*, unsigned) override { return SG_ERR_NOERR; }
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, Memory::CPacket& packet) override;  // no callback
    int CreateTailer(const SGTailerInfo*, unsigned) override { return SG_ERR_NOERR; }

  private:
    bool isCarried(const SGFrameInfo* frame) const;
    int drop(const SGFrameInfo* frame);
    size_t pack(const SGFrameInfo& frame, std::span<uint8_t> out);

    bool m_bFindIFrame = false;
    Media::TsMuxer m_muxer{Media::kTsPackager};
    WorkBuffer m_buffer;
};

}  // namespace Norvale::Avpack
