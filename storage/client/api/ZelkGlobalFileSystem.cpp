#include "storage/client/include/ZelkGlobalFileSystem.h"

#include <cstring>
#include <string_view>

#include "storage/client/api/GlobalFileSystemInternal.h"

namespace Norvale::ZELK {

namespace {

constexpr uint32_t kMinNameBuffer = 256;

template <size_t kSize>
bool copyText(std::string_view text, char (&field)[kSize]) {
    if (text.size() >= kSize) return false;
    text.copy(field, text.size());
    field[text.size()] = 0;
    return true;
}

}  // namespace

CZGlobalFileSystem::CZGlobalFileSystem()
    : m_internal(std::make_unique<CZGlobalFileSystemInternal>()) {}

CZGlobalFileSystem::~CZGlobalFileSystem() = default;

bool CZGlobalFileSystem::initialize(const Config& config, bool singleDomain) {
    return m_internal->initialize(config, singleDomain);
}

CZFileSystem* CZGlobalFileSystem::getFileSystem(const char* region) {
    return m_internal->getFileSystem(region);
}

bool CZGlobalFileSystem::listRegion(CRegionList& regions) {
    return m_internal->listRegion(regions);
}

bool CZGlobalFileSystem::setOption(ZELKOption option, const void* value, uint32_t length) {
    return m_internal->setOption(option, value, length);
}

bool CZGlobalFileSystem::getOption(ZELKOption option, void* value, uint32_t length) {
    return m_internal->getOption(option, value, length);
}

bool CZGlobalFileSystem::setListener(IZELKListener* listener) {
    m_internal->setListener(listener);
    return true;
}

bool CZGlobalFileSystem::split(const char* fullName, ZelkRegionFileName& parts) {
    const std::string_view name = fullName ? fullName : "";
    const size_t colon = name.find(':');
    if (colon == name.npos) return false;
    const std::string_view path = name.substr(colon + 1);
    size_t separator = path.find('/');
    if (separator == path.npos) separator = path.find('\\');
    if (separator == path.npos) return false;
    return copyText(name.substr(0, colon), parts.region) &&
           copyText(path.substr(0, separator), parts.bucket) &&
           copyText(path.substr(separator + 1), parts.file) && copyText(path, parts.path);
}

bool CZGlobalFileSystem::concat(const ZelkRegionFileName& parts, char* buffer, uint32_t length) {
    if (!buffer || length < kMinNameBuffer) return false;
    std::string name = std::string(parts.region) + ":";
    if (strpbrk(parts.path, "/\\"))
        name += parts.path;
    else
        name += std::string(parts.bucket) + "/" + parts.file;
    if (name.size() >= length) return false;
    memcpy(buffer, name.c_str(), name.size() + 1);
    return true;
}

}  // namespace Norvale::ZELK
