#include "storage/client/include/ZelkFileSystem.h"

#include "storage/client/filesystem/FileSystemInternal.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/setup/Backtrace.h"
#include "storage/client/setup/GlobalEvent.h"

namespace Norvale::ZELK {

int getLastError() {
    return getZOSLastError();
}

const char* getErrorMsg(int code) {
    return getZOSErrorMsg(code);
}

bool disableBacktrace() {
    return refuseBacktrace();
}

CZFileSystem::CZFileSystem() : m_internal(std::make_unique<CZFileSystemInternal>()) {}

CZFileSystem::~CZFileSystem() {
    if (CGlobalEvent::instance()->isForkedChild()) (void)m_internal.release();
}

bool CZFileSystem::initialize(const Config& config) {
    return m_internal->initialize(config);
}

bool CZFileSystem::close() {
    return m_internal->close();
}

bool CZFileSystem::isOpen() const {
    return m_internal->isOpen();
}

bool CZFileSystem::setListener(IZELKListener* listener) {
    m_internal->setListener(listener, this);
    return true;
}

bool CZFileSystem::setOption(ZELKOption option, const void* value, uint32_t length) {
    return m_internal->setOption(option, value, length);
}

bool CZFileSystem::getOption(ZELKOption option, void* value, uint32_t length) {
    return m_internal->getOption(option, value, length);
}

bool CZFileSystem::getSystemInfo(SystemInfo& info) {
    return m_internal->getSystemInfo(info);
}

bool CZFileSystem::getRedundanceCaps(CRedundanceCaps& caps) {
    std::vector<uint32_t> map;
    return m_internal->getRedundanceCaps(map) && caps.setMap(map);
}

CBucket CZFileSystem::createBucket(const char* name) {
    return CBucket(m_internal->createBucketInternal(name));
}

CBucket CZFileSystem::getBucket(const char* name) {
    return CBucket(m_internal->getBucketInternal(name));
}

bool CZFileSystem::removeBucket(const char* name) {
    return m_internal->removeBucket(name);
}

bool CZFileSystem::listBucket(CToken& token, uint32_t count, CNameList& names) {
    std::vector<std::string> page;
    if (!m_internal->listBucket(token.beginBucketIndex(), count, page)) return false;
    if (!page.empty()) token.setBeginBucketIndex(token.beginBucketIndex() + 1);
    for (const std::string& name : page) names.addName(name);
    return true;
}

CFile CZFileSystem::create(const char* path, unsigned short dataNum, unsigned short parityNum,
                           bool bigFile) {
    return CFile(m_internal->create(path, dataNum, parityNum, bigFile));
}

CFile CZFileSystem::open(const char* path, FileMode mode) {
    return CFile(m_internal->open(path, mode));
}

bool CZFileSystem::remove(const char* path) {
    return m_internal->remove(path);
}

bool CZFileSystem::rename(const char* oldPath, const char* newPath) {
    return m_internal->rename(oldPath, newPath);
}

}  // namespace Norvale::ZELK
