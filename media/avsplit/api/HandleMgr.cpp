#include "media/avsplit/api/HandleMgr.h"

#include <unistd.h>

#include <thread>

namespace Norvale::Avsplit {
namespace {
bool inRange(int handle) {
    return handle > 0 && handle < CHandleMgr::kSlots;
}
}  // namespace

CHandleMgr g_handleMgr;

// At process exit. A forked child can't end its parent's parsers, whose threads it doesn't have and
// whose locks may be held for ever.
CHandleMgr::~CHandleMgr() {
    for (int handle = 1; handle < kSlots; ++handle) {
        HANDLE_NODE& node = m_nodes[static_cast<size_t>(handle)];
        if (node.nProcess == getpid())
            DestroyAnalyzer(handle);
        else
            (void)node.hParser.release();
    }
}

int CHandleMgr::InsertParser(std::unique_ptr<IGetError> parser, ParserType type) {
    for (int handle = 1; handle < kSlots; ++handle) {
        HANDLE_NODE& node = m_nodes[static_cast<size_t>(handle)];
        std::lock_guard lock(node.csAccess);
        if (node.hParser) continue;
        node.hParser = std::move(parser);
        node.nParserType = type;
        node.nRefCount = 1;
        node.bDestroyed = false;
        node.nProcess = getpid();
        return handle;
    }
    return 0;
}

int CHandleMgr::CreateStreamAnalyzer(int bufferSize) {
    return CreateStreamAnalyzer(SP_STREAM_TYPE_UNKNOWN, bufferSize);
}

int CHandleMgr::CreateStreamAnalyzer(int streamType, int bufferSize) {
    auto parser = std::make_unique<CStreamAnalyzer>(bufferSize);
    return parser->InitEx(streamType) ? 0 : InsertParser(std::move(parser), kStream);
}

int CHandleMgr::CreateFileAnalyzer(const char* file, fFileIndex callback, void* userData) {
    return CreateFileAnalyzer(SP_STREAM_TYPE_UNKNOWN, file, callback, userData);
}

int CHandleMgr::CreateFileAnalyzer(int streamType, const char* file, fFileIndex callback,
                                   void* userData) {
    int handle = InsertParser(std::make_unique<CFileAnalyzer>(), kFile);
    return initFile(handle, streamType, file, callback, userData);
}

int CHandleMgr::CreateSliceAnalyzer(const char* file, fFileIndex callback, void* userData,
                                    int64_t offset, int64_t size) {
    auto parser = std::make_unique<CFileAnalyzer>();
    parser->SetSlice(offset, size);
    int handle = InsertParser(std::move(parser), kFile);
    return initFile(handle, SP_STREAM_TYPE_UNKNOWN, file, callback, userData);
}

// The parser has its slot first: its callbacks may come before the caller knows the handle.
int CHandleMgr::initFile(int handle, int streamType, const char* file, fFileIndex callback,
                         void* userData) {
    CFileAnalyzer* parser = GetFileAnalyzer(handle);
    if (!parser) return 0;
    int error = parser->Init(streamType, file, callback, userData);
    ReleaseRefCount(handle);
    if (!error) return handle;
    DestroyAnalyzer(handle);
    return 0;
}

IGetError* CHandleMgr::addReference(int handle, ParserType type) {
    if (!inRange(handle)) return nullptr;
    HANDLE_NODE& node = m_nodes[static_cast<size_t>(handle)];
    std::lock_guard lock(node.csAccess);
    if (node.nParserType != type || node.bDestroyed) return nullptr;
    ++node.nRefCount;
    return node.hParser.get();
}

CStreamAnalyzer* CHandleMgr::GetStreamAnalyzer(int handle) {
    return static_cast<CStreamAnalyzer*>(addReference(handle, kStream));
}

CFileAnalyzer* CHandleMgr::GetFileAnalyzer(int handle) {
    return static_cast<CFileAnalyzer*>(addReference(handle, kFile));
}

void CHandleMgr::ReleaseRefCount(int handle) {
    HANDLE_NODE& node = m_nodes[static_cast<size_t>(handle)];
    std::unique_lock lock(node.csAccess);
    if (--node.nRefCount > 0) return;
    std::unique_ptr<IGetError> parser = std::move(node.hParser);
    auto* file = node.nParserType == kFile ? static_cast<CFileAnalyzer*>(parser.get()) : nullptr;
    node.nParserType = kFree;
    lock.unlock();
    // A file parser that its own callback has destroyed still has a thread, which may be that very
    // one or wait for this one. So neither waits for it.
    if (file && file->IsRuning()) std::thread([parser = std::move(parser)] {}).detach();
}

int CHandleMgr::DestroyAnalyzer(int handle) {
    if (!inRange(handle)) return SP_ERROR_INVALID_HANDLE;
    HANDLE_NODE& node = m_nodes[static_cast<size_t>(handle)];
    CFileAnalyzer* file = nullptr;
    {
        std::lock_guard lock(node.csAccess);
        if (!node.hParser || node.bDestroyed) return SP_ERROR_INVALID_HANDLE;
        node.bDestroyed = true;
        if (node.nParserType == kFile) file = static_cast<CFileAnalyzer*>(node.hParser.get());
    }
    if (file) {
        file->Stop();
        if (!file->IsOwnThread()) file->CloseThread();  // no callback once this call has returned
    }
    ReleaseRefCount(handle);
    return SP_SUCCESS;
}

int CHandleMgr::GetLastError(int handle) {
    if (!inRange(handle)) return SP_ERROR_INVALID_HANDLE;
    HANDLE_NODE& node = m_nodes[static_cast<size_t>(handle)];
    std::lock_guard lock(node.csAccess);
    return node.hParser ? node.hParser->GetLastError() : SP_ERROR_INVALID_HANDLE;
}

}  // namespace Norvale::Avsplit
