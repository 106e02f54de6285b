#pragma once

#include <sys/types.h>

#include <array>
#include <memory>
#include <mutex>

#include "media/avsplit/frontends/FileAnalyzer.h"
#include "media/avsplit/frontends/StreamAnalyzer.h"

namespace Norvale::Avsplit {

// The parsers behind the C interface. A handle is the number of a slot, from 1 on. A parser lives
// until it was destroyed and every call in progress on it has returned.
class CHandleMgr {
  public:
    static constexpr int kSlots = 1024;  // slot 0 is never given out
    enum ParserType { kFree = -1, kStream = 1, kFile = 2 };

    ~CHandleMgr();

    // The slot, or 0 when the parser cannot be made.
    int CreateStreamAnalyzer(int bufferSize);
    int CreateStreamAnalyzer(int streamType, int bufferSize);
    int CreateFileAnalyzer(const char* file, fFileIndex callback, void* userData);
    int CreateFileAnalyzer(int streamType, const char* file, fFileIndex callback, void* userData);
    int CreateSliceAnalyzer(const char* file, fFileIndex callback, void* userData, int64_t offset,
                            int64_t size);

    // The parser, kept alive until ReleaseRefCount; null when the slot holds none of that kind.
    CStreamAnalyzer* GetStreamAnalyzer(int handle);
    CFileAnalyzer* GetFileAnalyzer(int handle);
    void ReleaseRefCount(int handle);

    // An SP_RESULT code.
    int DestroyAnalyzer(int handle);
    int GetLastError(int handle);

  private:
    struct HANDLE_NODE {
        std::mutex csAccess;
        std::unique_ptr<IGetError> hParser;
        ParserType nParserType = kFree;
        int nRefCount = 0;  // the calls in progress, and one more until the parser is destroyed
        bool bDestroyed = false;
        pid_t nProcess = 0;  // where the parser's thread runs
    };

    int InsertParser(std::unique_ptr<IGetError> parser, ParserType type);
    IGetError* addReference(int handle, ParserType type);
    int initFile(int handle, int streamType, const char* file, fFileIndex callback, void* userData);

    std::array<HANDLE_NODE, kSlots> m_nodes;
};

extern SP_API CHandleMgr g_handleMgr;

}  // namespace Norvale::Avsplit
