#include "storage/client/filesystem/FileInternal.h"

#include <cstring>

#include "storage/client/ClassLog.h"
#include "storage/client/session/ZelkError.h"

namespace Norvale::ZELK {

namespace {

bool fail(int code) {
    setZOSError(code);
    return false;
}

}  // namespace

CFileInternal::CFileInternal(Origin origin)
    : m_catalog(std::move(origin.catalog)),
      m_info(std::move(origin.info)),
      m_mode(origin.mode),
      m_dataNum(origin.dataNum),
      m_parityNum(origin.parityNum),
      m_syncWrite(origin.syncWrite),
      m_listener(&IFileListener::onFileStateChanged) {}

bool CFileInternal::setOption(ZELKOption option, const void* value, uint32_t length) {
    if (option == zelkOptConcurrentLimit || option == zelkOptCacheSize)
        return setCollectionOption(static_cast<ZOSOption>(option), value, length);
    if (option != zelkOptSyncWrite) return fail(kErrorUnsupported);
    uint32_t number;
    if (!value || length != sizeof number) return fail(kErrorParameter);
    memcpy(&number, value, length);
    m_syncWrite = number == 1;
    return true;
}

bool CFileInternal::getOption(ZELKOption option, void* value, uint32_t length) {
    if (option == zelkOptConcurrentLimit || option == zelkOptCacheSize)
        return getCollectionOption(static_cast<ZOSOption>(option), value, length);
    if (option != zelkOptSyncWrite) return fail(kErrorUnsupported);
    uint32_t number = m_syncWrite;
    if (!value || length != sizeof number) return fail(kErrorParameter);
    memcpy(value, &number, length);
    return true;
}

// The numbers are the same.
void CFileInternal::onObjectCollectionStateChanged(CObjectCollection*,
                                                   ObjectCollectionState state) {
    m_listener.change([&](FileState old) {
        const auto now = static_cast<FileState>(state);
        if (now != old)
            CLASS_LOG(Warn, 0, "CFileInternal::", "ObjCol state changed: %d -> %d", old, now);
        return now;
    });
}

}  // namespace Norvale::ZELK
