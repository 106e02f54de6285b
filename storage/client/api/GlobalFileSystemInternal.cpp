#include "storage/client/api/GlobalFileSystemInternal.h"

#include <algorithm>
#include <cstring>
#include <random>

#include "platform/infra/Thread.h"
#include "platform/infra/Time.h"
#include "storage/client/ClassLog.h"
#include "storage/client/location/RegionCache.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/setup/GlobalEvent.h"
#include "storage/protocol/wire/ErrorCode.h"

#define GLOBAL_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CZGlobalFileSystemInternal:", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

namespace {

constexpr char kCachePath[] = "./log/regioncache.log";
constexpr uint32_t kLocationTimeoutMs = 2000;
constexpr size_t kMaxTrials = 5;
constexpr uint64_t kMaxTrialMs = 100000;
constexpr int kTrialPauseMs = 1000;

// The catalog's codes for a user that it doesn't know and for a wrong password.
constexpr int kUserUnknown = -60000;
constexpr int kPasswordWrong = -60001;

bool isEmpty(const char* text) {
    return !text || !*text;
}

}  // namespace

CZGlobalFileSystemInternal::CZGlobalFileSystemInternal() {
    CGlobalEvent::instance();  // the location service is asked before any file system is made
}

// Hosts may use the file systems that they have got to the end of the process.
CZGlobalFileSystemInternal::~CZGlobalFileSystemInternal() {
    for (auto& [name, fileSystems] : m_fileSystems)
        for (auto& each : fileSystems)
            if (each.get() == m_unused)
                each->setListener(nullptr);  // which may be gone by now
            else
                each.release();
}

bool CZGlobalFileSystemInternal::initialize(const Config& config, bool singleDomain) {
    if (isEmpty(config.address) || isEmpty(config.userName) || isEmpty(config.password) ||
        config.port == 0)
        return false;
    if (m_isInitialized) {
        GLOBAL_LOG(Error, kErrorUnsupported, "ZGlobalFileSystem has already inited.");
        setZOSError(kErrorUnsupported);
        return false;
    }
    m_userName = config.userName;
    m_password = config.password;
    if (singleDomain) {
        m_singleDomain = {config.address, config.port};
        m_isSingleDomain = m_isInitialized = true;
        GLOBAL_LOG(Info, 0, "ZGFS init succeed.");
        return true;
    }
    if (!CGlobalEvent::instance()->threadPoolCreated()) {
        GLOBAL_LOG(Error, kErrorClientInternal, "failed to create thread pool!");
        setZOSError(kErrorClientInternal);
        return false;
    }
    if (!m_location.initialize(config, kLocationTimeoutMs)) {
        GLOBAL_LOG(Error, 0, "ZGFS init failed.");
        return false;
    }
    if (!isEmpty(config.defaultRegion)) m_defaultRegion = config.defaultRegion;

    std::vector<RegionInfo> regions;
    if (!updateRegions(regions)) {
        if (!readRegionCache(kCachePath, regions)) {
            GLOBAL_LOG(Error, 0, "ZGFS init failed, cause listRegion failed.");
            return false;
        }
        std::lock_guard lock(m_mutex);
        remember(regions);
    }
    m_isInitialized = verifyRegion();
    if (m_isInitialized) GLOBAL_LOG(Info, 0, "ZGFS init succeed.");
    return m_isInitialized;
}

void CZGlobalFileSystemInternal::remember(const std::vector<RegionInfo>& regions) {
    for (const RegionInfo& region : regions) m_regions[region.name] = {region.vip, region.port};
}

// From the location service.
bool CZGlobalFileSystemInternal::updateRegions(std::vector<RegionInfo>& regions) {
    std::lock_guard lock(m_mutex);
    if (!m_location.listRegion(regions)) {
        GLOBAL_LOG(Error, 0, "ListRegion failed.");
        return false;
    }
    remember(regions);
    GLOBAL_LOG(Info, 0, "ListRegion succeed.");
    if (!writeRegionCache(kCachePath, regions))
        GLOBAL_LOG(Warn, 0, "failed to write the region cache %s", kCachePath);
    return true;
}

bool CZGlobalFileSystemInternal::listRegion(CRegionList& list) {
    if (m_isSingleDomain) return false;
    std::vector<RegionInfo> regions;
    if (!updateRegions(regions)) {
        std::lock_guard lock(m_mutex);  // what is known from earlier
        for (const auto& [name, address] : m_regions) {
            RegionInfo region;
            region.name = name;
            region.vip = address.vip;
            region.port = static_cast<uint16_t>(address.port);
            regions.push_back(region);
        }
        if (regions.empty()) return false;
    }
    for (const RegionInfo& region : regions) {
        list.setPort(region.port);
        list.setName(region.name);
        list.setNickName(region.nickName);
        list.setVip(region.vip);
    }
    return true;
}

// Whether one of a few regions can be opened. One that refuses the user isn't asked
// again, and its answer tells more than that others can't be reached.
bool CZGlobalFileSystemInternal::verifyRegion() {
    std::vector<std::string> names;
    {
        std::lock_guard lock(m_mutex);
        for (const auto& [name, address] : m_regions) names.push_back(name);
    }
    if (names.size() > kMaxTrials) {
        std::shuffle(names.begin(), names.end(), std::mt19937(std::random_device()()));
        names.resize(kMaxTrials);
    }
    const uint64_t start = Infra::CTime::getCurrentMilliSecond();
    int refusal = 0;
    for (;;) {
        for (auto name = names.begin(); name != names.end();) {
            if (getFileSystemInternal(name->c_str(), false)) return true;
            const int code = getZOSLastError();
            const bool isRefused = code == kUserUnknown || code == kPasswordWrong;
            if (isRefused) refusal = code;
            name = isRefused ? names.erase(name) : std::next(name);
            if (Infra::CTime::getCurrentMilliSecond() - start > kMaxTrialMs) {
                if (refusal) setZOSError(refusal);
                return false;
            }
        }
        if (names.empty()) return false;
        Infra::CThread::sleep(kTrialPauseMs);
        std::vector<RegionInfo> moved;
        updateRegions(moved);
    }
}

CZFileSystem* CZGlobalFileSystemInternal::getFileSystem(const char* region) {
    if (m_isSingleDomain) return openFileSystem(m_singleDomain).release();
    if (CZFileSystem* known = getFileSystemInternal(region, true)) return known;
    std::vector<RegionInfo> regions;
    return updateRegions(regions) ? getFileSystemInternal(region, true) : nullptr;
}

CZFileSystem* CZGlobalFileSystemInternal::getFileSystemInternal(const char* region,
                                                                bool isForUser) {
    std::lock_guard lock(m_mutex);
    const std::string name = region ? region : m_defaultRegion;
    auto& opened = m_fileSystems[name];
    if (!opened.empty() && opened.back()->isOpen()) {
        CZFileSystem* known = opened.back().get();
        if (isForUser && known == m_unused) m_unused = nullptr;
        return known;
    }
    auto found = m_regions.find(name);
    if (found == m_regions.end()) return nullptr;
    std::unique_ptr<CZFileSystem> made = openFileSystem(found->second);
    if (!made) return nullptr;
    if (!isForUser) m_unused = made.get();
    return opened.emplace_back(std::move(made)).get();
}

// With the options and the listener that were set so far; null when that fails.
std::unique_ptr<CZFileSystem> CZGlobalFileSystemInternal::openFileSystem(const Address& address) {
    auto fileSystem = std::make_unique<CZFileSystem>();
    for (uint32_t i = 0; i <= zelkOptSmallFileCacheSize; ++i) {
        const Option& option = m_options[i];
        if (!option.isSet) continue;
        bool isText = i == zelkOptLogPath;
        const void* value = isText ? static_cast<const void*>(option.text.data()) : &option.number;
        auto length = static_cast<uint32_t>(isText ? option.text.size() : sizeof option.number);
        if (!fileSystem->setOption(static_cast<ZELKOption>(i), value, length)) return nullptr;
    }
    fileSystem->setListener(m_listener);
    if (!fileSystem->initialize({.address = address.vip.c_str(),
                                 .port = address.port,
                                 .userName = m_userName.c_str(),
                                 .password = m_password.c_str()}))
        return nullptr;
    return fileSystem;
}

bool CZGlobalFileSystemInternal::setOption(ZELKOption option, const void* value, uint32_t length) {
    if (option > zelkOptSmallFileCacheSize || length == 0 || !value) return false;
    Option& slot = m_options[option];
    if (option == zelkOptLogPath) {
        slot.text.assign(static_cast<const char*>(value), length);
    } else {
        if (length != sizeof slot.number) return false;
        memcpy(&slot.number, value, length);
    }
    slot.isSet = true;
    return true;
}

bool CZGlobalFileSystemInternal::getOption(ZELKOption option, void* value, uint32_t length) const {
    if (option > zelkOptSmallFileCacheSize || !value) return false;
    const Option& slot = m_options[option];
    if (option == zelkOptLogPath) {
        if (length <= slot.text.size()) return false;
        memcpy(value, slot.text.c_str(), slot.text.size() + 1);
        return true;
    }
    if (length != sizeof slot.number) return false;
    memcpy(value, &slot.number, length);
    return true;
}

}  // namespace Norvale::ZELK
