#pragma once

#include <mutex>

#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/streams/NvavRecords.h"
#include "media/avsplit/tools/Aes.h"

namespace Norvale::Avsplit {

// The platform's own frame container (media/common/NavFormat.h).
class CNVAVStream : public CStreamParseBase {
  public:
    int GetType() override { return SP_STREAM_TYPE_NVSTD; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
    // Type 1: the AES key of encrypted ranges.
    int SetExtInfo(unsigned type, unsigned char* key, int length) override;

    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override;
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;
    // A damaged head is passed over; the next one is found by its identifier. A frame that was cut
    // off claims bytes of the recording behind it.
    bool GetActualFrameLength(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;

    using CStreamParseBase::ParseData;
    // Describes one whole frame in memory, framePointer and frameLen, without checking or
    // decrypting it.
    virtual int ParseData(SP_INDEX_INFO* index, SP_FRAME_INFO* frame);

    // Decrypts the range that the frame names, in place; bytes behind its last whole block stay.
    // False without a key.
    bool ParseAESData(SP_FRAME_INFO& frame);

  private:
    void FillPFrameByKeyFrameInfo(SP_FRAME_INFO& frame);
    void NoticeLostFrames(const SP_FRAME_INFO& frame);

    int m_nPrevVideoFrameSeq = -1;
    SP_FRAME_INFO m_prevIFrameInfo{};
    // Of the frame being built.
    NvavRecords m_records;
    bool m_isDecrypted = false;

    EndlessClock<16> m_clock;  // in milliseconds
    int64_t m_date = 0;        // of the last frame, in seconds

    std::mutex m_aesMutex;  // frames are read back from a file while it is parsed
    CSPAes m_Aes;
};

// Files of it: frames are decrypted when they are read back.
class CNVAVFile : public CFileParseBase {
  public:
    CNVAVFile() : CFileParseBase(std::make_unique<CNVAVStream>()) {}

    int SetExtInfo(unsigned type, unsigned char* key, int length) override;
    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override;

  private:
    CNVAVStream& Stream() { return static_cast<CNVAVStream&>(*m_pAvsplit); }
};

}  // namespace Norvale::Avsplit
