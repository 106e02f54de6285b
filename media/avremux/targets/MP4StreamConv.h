#pragma once

#include "media/avremux/audio/AACEncode.h"
#include "media/avremux/targets/ContainerConv.h"
#include "media/common/Mutex.h"
#include "media/common/SoundJoiner.h"

namespace Norvale::Avremux {

// MP4 and QuickTime files. Sound becomes AAC, but for MPEG audio, which stays. As these files hold
// pictures of one format, a conversion may begin another file when the source changes.
//
// GetBackup may be called by another thread meanwhile, and from the output.
class CMP4StreamConv final : public ContainerConv {
  public:
    enum Mode : int64_t { MODE_SINGLEFILE = 0, MODE_MULTIPLEFILE = 1 };

    CMP4StreamConv(Avpack::SG_STREAM_TYPE writer, IOutput& output, uint32_t preHeaderLen)
        : ContainerConv({writer, ContainerStyle::kNoB}, output, preHeaderLen) {}

    bool StreamConv(const SGFrameInfo& frame, Time time, int64_t delay) override;
    void EndInput() override;
    bool GetBackup(Avpack::SGOutputData& index) override;

    void SetConvertMode(int64_t mode) override { m_nMode = mode; }
    // Told of key pictures whose encoding the file can't hold, and of a file that can't be opened.
    void SetExceptionCallBack(pExceptionCallback callback, void* user) override;
    int GetFileCount() const override { return m_nFileCount; }

  private:
    bool isSameFormat(const SGFrameInfo& picture) const;
    void ReStart();
    bool addFrames(Media::SoundJoiner& joiner, SGFrameInfo sound, Time time);
    bool encodeSound(const SGFrameInfo& frame, Time time);
    bool addEncoded();
    void finishSound();
    void report(int error) const {
        if (m_exception) m_exception(error, m_pExceptionUser);
    }

    int64_t m_nMode = MODE_SINGLEFILE;
    pExceptionCallback m_exception = nullptr;
    void* m_pExceptionUser = nullptr;

    Media::Mutex m_lock;      // of the writer, and of what follows
    SGFrameInfo m_lastKey{};  // the last key picture
    int m_nFileCount = 1;
    Media::SoundJoiner m_aac, m_mpegAudio{Media::SoundJoiner::kFramed};
    CAACEncode m_aacEncode;
    int64_t m_soundEnd = 0;           // of what it was given
    int64_t m_soundHalf = INT32_MIN;  // the middle of the last piece, by its own time
    Time m_nextEncoded;               // when the next frame that it gives begins, if that was told
    std::vector<uint8_t> m_backup;    // what GetBackup gave last
};

}  // namespace Norvale::Avremux
