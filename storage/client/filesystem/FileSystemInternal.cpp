#include "storage/client/filesystem/FileSystemInternal.h"

#include <cstring>

#include "storage/client/filesystem/FileSystemLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/setup/GlobalEvent.h"

namespace Norvale::ZELK {

namespace {

bool fail(int code) {
    setZOSError(code);
    return false;
}

bool isEmpty(const char* text) {
    return !text || !*text;
}

}  // namespace

CZFileSystemInternal::CZFileSystemInternal()
    : m_state(std::make_shared<ConnectionState>()),
      m_containerMgr(std::make_shared<CSmallFileContainerMgr>()) {
    makeCatalog();
    setZOSError(0);
}

CZFileSystemInternal::~CZFileSystemInternal() {
    if (m_isOpen) close();
    m_state->setListener(nullptr, nullptr);
    m_zos.setListener(nullptr);
}

void CZFileSystemInternal::makeCatalog() {
    m_catalog = CCatalogClient::create();
    m_catalog->setStateProc([state = m_state](ServerSession::ConnectState now) {
        state->change(ConnectionState::kCatalog, static_cast<ZELKState>(now));
    });
}

void CZFileSystemInternal::onZOSStateChanged(CZObjectSystem*, ZOSState state) {
    m_state->change(ConnectionState::kMetadata, static_cast<ZELKState>(state));
}

bool CZFileSystemInternal::initialize(const Config& config) {
    if (isEmpty(config.address) || isEmpty(config.userName) || isEmpty(config.password) ||
        config.port == 0) {
        FS_LOG(Error, kErrorParameter, "param error");
        return fail(kErrorParameter);
    }
    if (m_wasInitialized) return fail(kErrorUnsupported);
    if (!CGlobalEvent::instance()->threadPoolCreated()) {
        FS_LOG(Error, kErrorClientInternal, "failed to create thread pool!");
        return fail(kErrorClientInternal);
    }
    FS_LOG(Info, 0, "zelk cfg: %s@%s:%u.", config.userName, config.address, config.port);

    uint32_t timeout = 0;
    m_zos.getOption(zosOptTimeout, &timeout, sizeof timeout);
    MDSConfig mds;
    if (!m_catalog->initialize(config, timeout, mds)) {
        int code = getZOSLastError();
        FS_LOG(Error, code, "init catalog error");
        makeCatalog();  // a session logs in once
        return fail(code);
    }
    m_zos.setListener(this);
    if (!m_zos.initialize({.address = mds.mdsAddress.c_str(),
                           .port = mds.mdsPort,
                           .userName = config.userName,
                           .password = config.password,
                           .userId = mds.userId,
                           .accessToken = mds.accessMdsToken.c_str()})) {
        int code = getZOSLastError();
        FS_LOG(Error, code, "init zos error");
        m_catalog->close();
        makeCatalog();
        return fail(code);
    }
    m_state->setConnected();
    m_wasInitialized = m_isOpen = true;
    return true;
}

bool CZFileSystemInternal::close() {
    if (!m_isOpen) return fail(kErrorClientNotReady);
    m_containerMgr->releaseAllContainers();
    if (!m_zos.close()) return false;
    m_catalog->close();
    m_isOpen = false;
    return true;
}

bool CZFileSystemInternal::isReady(const char* function) const {
    if (m_isOpen) return true;
    zelkLogError("#%d,CZFileSystemInternal:%s %d, client not contect!\n", kErrorClientNotReady,
                 function, __LINE__);
    return fail(kErrorClientNotReady);
}

void CZFileSystemInternal::setListener(IZELKListener* listener, CZFileSystem* owner) {
    m_state->setListener(listener, owner);
}

bool CZFileSystemInternal::getOption(ZELKOption option, void* value, uint32_t length) {
    if (option <= zelkOptLogLevel)
        return m_zos.getOption(static_cast<ZOSOption>(option), value, length);
    if (option > zelkOptSmallFileCacheSize) return fail(kErrorUnsupported);
    if (!value || length != sizeof(uint32_t)) return fail(kErrorParameter);
    const uint32_t number =
        option == zelkOptSyncWrite ? uint32_t{m_syncWrite} : m_smallFileCacheSize.load();
    memcpy(value, &number, length);
    return true;
}

bool CZFileSystemInternal::setOption(ZELKOption option, const void* value, uint32_t length) {
    if (m_wasInitialized && !m_isOpen) return fail(kErrorClientNotReady);
    if (!value || length == 0) return fail(kErrorParameter);
    if (option > zelkOptSmallFileCacheSize) return fail(kErrorUnsupported);
    if (option <= zelkOptLogLevel) {
        if (!m_zos.setOption(static_cast<ZOSOption>(option), value, length)) return false;
        uint32_t timeout = 0;
        m_zos.getOption(zosOptTimeout, &timeout, sizeof timeout);
        m_catalog->setTimeout(timeout);
        return true;
    }
    uint32_t number;
    if (length != sizeof number) return fail(kErrorParameter);
    memcpy(&number, value, length);
    if (option == zelkOptSyncWrite) {
        m_syncWrite = number == 1;
    } else {
        m_smallFileCacheSize = number;
        m_hasSmallFileCacheSize = true;
    }
    return true;
}

bool CZFileSystemInternal::getSystemInfo(SystemInfo& info) {
    ObjectSystemInfo objects;
    if (!isReady(__func__) || !m_zos.getSystemInfo(objects)) return false;
    info = {.totalNodes = objects.totalNodes,
            .totalClients = objects.totalClients,
            .curWriteFiles = objects.curWriteFiles,
            .totalFiles = objects.totalFiles,
            .totalSpace = objects.totalSpace,
            .spaceLeft = objects.spaceLeft,
            .mdsUuid = {},
            .reservedCapacity = objects.reservedCapacity};
    memcpy(info.mdsUuid, objects.mdsUuid, sizeof info.mdsUuid);
    return true;
}

bool CZFileSystemInternal::getRedundanceCaps(std::vector<uint32_t>& caps) {
    CZOSRedundanceCaps objects;
    if (!isReady(__func__) || !m_zos.getRedundanceCaps(objects)) return false;
    caps = objects.getMap();
    return true;
}

}  // namespace Norvale::ZELK
