#include "storage/client/objectsystem/ObjectSystem.h"

#include <algorithm>
#include <cstring>

#include "storage/client/ClassLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/setup/GlobalEvent.h"
#include "storage/protocol/runtime/LogWriter.h"

#define SYSTEM_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CZObjectSystemInternal::", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

namespace {

bool fail(int code) {
    setZOSError(code);
    return false;
}

}  // namespace

CZObjectSystem::CZObjectSystem()
    : m_listener(std::make_shared<Listener>(&IZOSListener::onZOSStateChanged)) {
    CGlobalEvent::instance();
    CSdkStat::instance();
    m_client = std::make_shared<CMDSClient>();
    m_metrics = std::make_shared<CSDKMetrics>();
}

// Collections that are still open keep what they need.
CZObjectSystem::~CZObjectSystem() {
    if (isOpen() && !close()) CGlobalEvent::instance()->subZELKConnectedCnt();
    m_listener->set(nullptr, nullptr);
}

bool CZObjectSystem::isOpen() const {
    std::lock_guard lock(m_mutex);
    return m_isInitialized && !m_isClosed;
}

bool CZObjectSystem::initialize(const ObjectSystemConfig& config) {
    uint32_t timeout;
    {
        std::lock_guard lock(m_mutex);
        if (m_isInitialized) return fail(kErrorUnsupported);
        timeout = m_options.timeoutMs;
    }
    CGlobalEvent& global = *CGlobalEvent::instance();
    if (!global.threadPoolCreated()) {
        SYSTEM_LOG(Error, kErrorClientInternal, "failed to create thread pool!");
        return fail(kErrorClientInternal);
    }
    if (global.addZELKConnectedCnt() != 0) {
        SYSTEM_LOG(
            Error, kErrorClientsLimited,
            "The count of MDS client that single process connected exceeded the max number ");
        return fail(kErrorClientsLimited);
    }
    m_client = std::make_shared<CMDSClient>();  // a session logs in once
    m_client->setStateProc([listener = m_listener](ServerSession::ConnectState state) {
        listener->change([&](ZOSState old) {
            const auto now = static_cast<ZOSState>(state);
            if (now != old) SYSTEM_LOG(Warn, 0, "mds state: %d -> %d.", old, now);
            return now;
        });
    });
    if (!m_client->initialize(config, timeout)) {
        SYSTEM_LOG(Error, getZOSLastError(), "failed to init MDSClient!");
        global.subZELKConnectedCnt();
        return false;
    }
    m_probe = std::make_unique<CTestNetFramework>();
    m_listener->reset([](ZOSState) { return ZOSConnected; });
    std::lock_guard lock(m_mutex);
    m_isInitialized = true;
    m_isClosed = false;
    return true;
}

bool CZObjectSystem::close() {
    if (!isOpen()) return fail(kErrorClientNotReady);
    if (!m_metrics->isEmpty()) {
        SYSTEM_LOG(Error, kErrorNotEmpty, "the files have not been closed.");
        return fail(kErrorNotEmpty);
    }
    m_metrics->releaseMetrics();
    m_client->close();
    m_probe.reset();
    CGlobalEvent::instance()->subZELKConnectedCnt();
    std::lock_guard lock(m_mutex);
    m_isClosed = true;
    return true;
}

bool CZObjectSystem::getOption(ZOSOption option, void* value, uint32_t length) const {
    std::lock_guard lock(m_mutex);
    if (option == zosOptLogPath) {
        if (!value || length <= m_logPath.size()) return fail(kErrorParameter);
        memcpy(value, m_logPath.c_str(), m_logPath.size() + 1);
        return true;
    }
    const uint32_t numbers[] = {m_options.concurrentLimit, m_options.cacheSize, m_options.timeoutMs,
                                0, m_logLevel};
    if (option > zosOptLogLevel) return fail(kErrorUnsupported);
    if (!value || length != sizeof(uint32_t)) return fail(kErrorParameter);
    memcpy(value, &numbers[option], length);
    return true;
}

bool CZObjectSystem::setOption(ZOSOption option, const void* value, uint32_t length) {
    if (option > zosOptLogLevel) return fail(kErrorUnsupported);
    if (!value || length == 0) return fail(kErrorParameter);
    std::lock_guard lock(m_mutex);
    if (option == zosOptLogPath) {
        m_logPath.assign(static_cast<const char*>(value), length);
        m_logPath.resize(strlen(m_logPath.c_str()));  // the terminator may be counted
        CLog::instance()->init(m_logPath, "SDK", static_cast<int>(m_logLevel), false, true, 50, 30,
                               4 << 20, false);
        return true;
    }
    int32_t number;
    if (length != sizeof number) return fail(kErrorParameter);
    memcpy(&number, value, length);
    switch (option) {
        case zosOptConcurrentLimit:
            m_options.concurrentLimit =
                std::clamp<int32_t>(number, 1, CObjColBase::kMaxConcurrentLimit);
            break;
        case zosOptCacheSize:
            m_options.cacheSize = static_cast<uint32_t>(number);
            break;
        case zosOptTimeout:
            m_options.timeoutMs = std::clamp(number, 2000, 20000);
            m_client->setTimeout(m_options.timeoutMs);
            break;
        default:
            m_logLevel = std::clamp(number, 1, 4);
            setZelkPrintLogLevel(static_cast<int>(m_logLevel));
    }
    return true;
}

bool CZObjectSystem::getSystemInfo(ObjectSystemInfo& info) {
    return m_client->getSystemInfo(info) == 0;
}

bool CZObjectSystem::getRedundanceCaps(CZOSRedundanceCaps& caps) {
    return m_client->getRedundanceCaps(caps);
}

CObjectBucket CZObjectSystem::makeBucket(uint64_t id) {
    std::lock_guard lock(m_mutex);
    return {id, m_client, m_metrics, m_options};
}

CObjectBucket CZObjectSystem::createObjectBucket() {
    uint64_t id = 0;
    if (m_client->createBucket(id) == 0) return makeBucket(id);
    SYSTEM_LOG(Error, getZOSLastError(), "failed to create bucket");
    return {};
}

CObjectBucket CZObjectSystem::getObjectBucket(uint64_t id) {
    if (m_client->findBucket(id) == 0) return makeBucket(id);
    SYSTEM_LOG(Error, getZOSLastError(), "failed to get bucket id %lu", id);
    return {};
}

bool CZObjectSystem::removeObjectBucket(uint64_t id) {
    if (m_client->removeBucket(id) == 0) return true;
    SYSTEM_LOG(Error, getZOSLastError(), "failed to remove bucket id %lu", id);
    return false;
}

}  // namespace Norvale::ZELK
