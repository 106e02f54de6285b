#pragma once

#include "media/avpack/core/Package.h"
#include "media/avpack/core/WorkBuffer.h"
#include "media/avpack/mp4packet/Track.h"
#include "media/common/Mutex.h"
#include "media/common/SoundJoiner.h"

namespace Norvale::Avpack {

// Writes MP4, 3GP and QuickTime files: ftyp, a free box, the samples in mdat, and their index moov.
// The tailer puts moov into the room that the free box keeps for it, else behind the samples.
//
// The file begins with a key frame; sound and private data before it are dropped. Unless the source
// tells times, samples follow one another at the frame rate of the first one.
//
// GetFileHeader may be called by another thread while frames come in, and from the data callback.
class CMp4Packet final : public CPackage {
  public:
    CMp4Packet(unsigned type, const SGCreateParam* param);

    int Init() override;
    int Deinit() override;
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;

    // moov as it would be written now, with the place behind the last sample. Returns its size, or
    // 0 without a file or beyond 3 MiB. A file that breaks off there plays once moov is appended
    // and mdat, whose size only the tailer writes, reaches up to it.
    int GetFileHeader(SGOutputData* output) override;

  private:
    struct File {
        Mp4::Movie movie;
        uint64_t m_nFileOffset = 0;  // the end; 0 until the header is written
        uint64_t m_nFreeOffset = 0;
        uint64_t m_nMdatOffset = 0;
        uint32_t reserved = 0;  // the room in the free box
        Media::SoundJoiner joiner;
        bool hasSoundHeader = false;  // a frame told its own format
    };

    bool hasHeader() const { return m_file && m_file->m_nFileOffset != 0; }
    void dropLeftovers(const Mp4::Codec& codec, const SGFrameInfo& first);
    int writeFrame(const Mp4::Codec& codec, const SGFrameInfo& frame);
    int writeSample(const Mp4::Codec& codec, const SGFrameInfo& frame, Mp4::Sample sample);
    void saveIndex(uint64_t size);
    uint64_t writeFree(uint32_t room);
    std::span<const uint8_t> mdatHead();

    const uint32_t m_traits;        // Mp4::Trait, of every track
    const bool m_hasMdatPerSample;  // else one for all

    Media::Mutex m_lockData;  // guards what follows
    std::optional<File> m_file;
    WorkBuffer m_outBuffer, m_backupBuffer, m_tailerBuffer;
};

}  // namespace Norvale::Avpack
