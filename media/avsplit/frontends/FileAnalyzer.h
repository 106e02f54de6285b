#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <mutex>

#include "media/avsplit/es/ESHead.h"
#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/tools/Thread.h"

namespace Norvale::Avsplit {

// One entry of a file's index. The frame's pointers are null: its bytes are read back on demand.
struct FILE_INDEX_INFO {
    SP_INDEX_INFO indexInfo;
    SP_FRAME_INFO frameInfo;
};

// A file parser: opens the file, finds out its format and indexes it on a thread of its own.
// Queries and read-backs may come from any thread meanwhile, also from the index callback.
// Results are SP_RESULT codes.
class CFileAnalyzer : public IIndexCallBack, public CSPThread, public IGetError {
  public:
    CFileAnalyzer() = default;
    ~CFileAnalyzer() override { Uninit(); }

    // Before Init: only these bytes of the file. Ignored when either is negative.
    void SetSlice(int64_t offset, int64_t size);
    int Init(const char* file, fFileIndex callback, void* userData);
    int Init(int streamType, const char* file, fFileIndex callback, void* userData);
    // The parse ends soon, and tells the callback of no more frames, only of its end.
    void Stop();
    // Stops the parse and waits for its thread; not to be called on that thread.
    int Uninit();

    int GetProcess(int* process);
    int GetStreamType() const { return m_nStreamType; }
    int GetIndexCount(int flags, int* count);
    int GetAllIndex(int flags, SP_INDEX_INFO* indexes, SP_FRAME_INFO* frames, int structCount,
                    int* indexCount);
    int GetOneIndex(int position, SP_INDEX_INFO* index, SP_FRAME_INFO* frame);
    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame);

    int OnIndex(SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override;
    int GetLastError() override { return m_errorType; }
    virtual int SetExtInfo(unsigned type, const unsigned char* key, int length);
    int InsideThreadProc() override;

  private:
    int CreateFileAnalyzer();
    int DetectType();
    int ForwardKey();
    int ParseOpenedFile();
    bool FindEntry(int64_t frameOffset, FILE_INDEX_INFO& entry);
    int fail(int error) { return m_errorType = error; }

    fFileIndex m_pfnFileIndex = nullptr;
    void* m_pUserData = nullptr;

    IFileManipPtr m_opFile;         // of the worker thread, once that runs
    int64_t m_nSliceStartPos = -1;  // -1: the whole file
    int64_t m_nSliceLength = -1;
    int m_nStreamType = SP_STREAM_TYPE_UNKNOWN;
    std::unique_ptr<IFileAnalyzer> m_pFileAnalyzer;
    std::atomic<int> m_errorType = SP_SUCCESS;
    std::atomic<bool> m_parsed = false;
    std::atomic<bool> m_stopped = false;

    // Lets one caller at a time into the analyzer's GetFrameByIndex and SetExtInfo. The parse never
    // takes it, and it is never taken while m_csFrameInfo is held.
    std::recursive_mutex m_csReadBack;
    int m_nExtInfoType = -1;
    CESHead m_aesKey;

    std::mutex m_csFrameInfo;                      // guards the two below; held for their use only
    std::deque<FILE_INDEX_INFO> m_index;           // entries are large: none is moved when it grows
    std::map<int64_t, size_t> m_mapOffsetToIndex;  // frame offset to entry
};

}  // namespace Norvale::Avsplit
