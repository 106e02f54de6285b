#pragma once

#include "media/avpack/core/Package.h"

namespace Norvale::Avpack {

// Writes audio into a RIFF WAVE file. The header always says 8000 Hz, one channel, 16-bit PCM; its
// sizes are written once more at the end.
class CWavPacket final : public CPackage {
  public:
    using CPackage::CPackage;

    int Init() override;
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;
    int GetFileHeader(SGOutputData*) override { return SG_ERR_NOERR; }

  private:
    struct File {
        uint64_t m_nFileOffset = 0;  // the end; 0 until the header is written
        bool m_bAudio = false;       // a frame was written
    };

    void WriteFileHeader();

    File m_file;
};

}  // namespace Norvale::Avpack
