#pragma once

#include "media/avpack/core/Package.h"

namespace Norvale::Avpack {

struct WavOutput {
    uint32_t m_nFileOffset = 0;
    bool m_bHeader = false;
    bool m_bAudio = false;  // a frame was written
};

// Writes audio into a RIFF WAVE file. The header always says 8000 Hz, one channel, 16-bit PCM; its
// sizes are written once more at the end.
class CWavPacket final : public CPackage, WavOutput {
  public:
    using CPackage::CPackage;

    int Init() override;
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;
    int GetFileHeader(SGOutputData*) override { return SG_ERR_NOERR; }

  private:
    void WriteFileHeader();
};

}  // namespace Norvale::Avpack
