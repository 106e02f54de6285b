#pragma once

#include <deque>
#include <memory>

#include "media/avsplit/detection/ParserCreator.h"
#include "media/avsplit/es/ESHead.h"
#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/framework/LogicData.h"

namespace Norvale::Avsplit {

// A stream parser: takes blocks of any size, finds out their format once, and queues the frames
// that the format's analyzer cuts. Used by one thread at a time; results are SP_RESULT codes.
class CStreamAnalyzer : public IFrameCallBack, public IGetError {
  public:
    explicit CStreamAnalyzer(int bufferSize = 0) : m_nBufferSize(bufferSize) {}

    int Init();
    int InitEx(int streamType);  // the format is known: nothing will be detected
    void Uninit();

    // Frames of the call before that nobody took are dropped.
    int ParseData(unsigned char* data, int length);
    // The input has ended: queues what the analyzer still holds.
    int FlushBuffer();
    int GetOneFrame(SP_FRAME_INFO* frame, Told* told = nullptr);
    int GetRemainData(unsigned char** data, int* size);
    int ClearBuffer();  // the format stays known

    int GetParam(const char* key, long& value);  // 1: done
    int SetParam(const char* key, long value);
    int GetStreamType() const { return m_nStreamType; }

    int OnFrame(SP_FRAME_INFO* frame) override { return OnToldFrame(frame, Told(*frame)); }
    int OnToldFrame(SP_FRAME_INFO* frame, const Told& told) override;
    int GetLastError() override { return m_errorType; }
    virtual int SetExtInfo(unsigned type, const unsigned char* key, int length);

  private:
    int ChooseAnalyzer();
    int AnalyzeStreamType();
    int KeepUndecided();
    bool HaveAnalyzer();
    int fail(int error) { return m_errorType = error; }

    int m_nBufferSize;  // a caller's wish; buffers grow as needed
    int m_errorType = SP_SUCCESS;
    int m_nStreamType = SP_STREAM_TYPE_UNKNOWN;

    CLogicData m_logicData;
    CLogicData m_checkData;  // the same input as detection reads it
    CParserCreator m_creator;

    bool m_bChoosedClass = false;
    std::unique_ptr<IStreamAnalyzer> m_pStreamAnalyzer;    // null also for a type without one
    std::deque<std::pair<SP_FRAME_INFO, Told>> m_lsFrame;  // oldest first

    unsigned m_nEncryptType = 0;
    CESHead m_aesKey;
};

}  // namespace Norvale::Avsplit
