#include "cfgclient/backend/documents/PropertiesDocuments.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <string_view>

namespace zunp_client {
namespace {

// Each list is in the order of its document's fields, from 1.
constexpr const char* kSgsKeys[] = {"reportIp", "local.root.path", "reportInnerIp"};

constexpr const char* kFtsKeys[] = {"reportIp", "local.root.path"};

constexpr const char* kWebKeys[] = {
    "mysql_JDBC_URL",  "PLX_T_ADDRESS",    "PLX_T_OUT_ADDRESS", "FILE_SERVER_PATH",
    "FILE_VISIT_PATH", "FILE_DELETE_PATH", "MESSAGE_PATH",
};

constexpr const char* kEMapKeys[] = {
    "jdbc.url",       "jdbc.driverClass", "jdbc.user",    "jdbc.password", "hibernate.dialect",
    "mapurl",         "scalesLevel",      "targetPointX", "targetPointY",  "findPathUrl",
    "outNetIp",       "gisMode",          "plxUrl",       "plxVersion",    "serverIp",
    "gisEngine",      "showLev",          "totalLevel",   "minLevel",      "maxLevel",
    "googleMapLevel",
};

constexpr const char* kAdminKeys[] = {
    "jdbc.url",        "jdbc.driverClass",    "jdbc.user",
    "jdbc.password",   "hibernate.dialect",   "ZELKConfig.address",
    "ZELKConfig.port", "ZELKConfig.userName", "ZELKConfig.password",
};

constexpr const char* kJdbcKeys[] = {
    "jdbc.url", "jdbc.driverClass", "jdbc.user", "jdbc.password", "hibernate.dialect",
};

static_assert(std::size(kSgsKeys) == QDataSGSConfig::kReportInnerIp);
static_assert(std::size(kFtsKeys) == QDataQrtFtsConfig::kLocalRootPath);
static_assert(std::size(kWebKeys) == QDataQrtWebConfig::kMessagePath);
static_assert(std::size(kEMapKeys) == QDataEMapConfig::kGoogleMapLevel);
static_assert(std::size(kAdminKeys) == QDataAdminConfig::kZelkPassword);
static_assert(std::size(kJdbcKeys) == QDataJDBCConfig::kHibernateDialect);

constexpr const char* kDigits = "0123456789";

// The host in scheme://host..., or in host:port; nothing in any other value.
std::optional<std::string_view> hostOf(std::string_view value) {
    const size_t slash = value.find('/');
    if (slash != value.npos && value.substr(slash).starts_with("//")) {
        value.remove_prefix(slash + 2);
        return value.substr(0, value.find_first_of(":/"));
    }
    const size_t colon = value.find(':');
    if (slash != value.npos || colon == value.npos || colon + 1 == value.size()) return {};
    if (value.find_first_not_of(kDigits, colon + 1) != value.npos) return {};
    return value.substr(0, colon);
}

void replaceHost(std::string& value, const std::string& host) {
    if (auto old = hostOf(value))
        value.replace(static_cast<size_t>(old->data() - value.data()), old->size(), host);
}

}  // namespace

QDataSGSConfig::QDataSGSConfig() : PropertiesDocument(kSgsKeys) {}
QDataQrtFtsConfig::QDataQrtFtsConfig() : PropertiesDocument(kFtsKeys) {}
QDataQrtWebConfig::QDataQrtWebConfig() : PropertiesDocument(kWebKeys) {}
QDataEMapConfig::QDataEMapConfig() : PropertiesDocument(kEMapKeys) {}
QDataAdminConfig::QDataAdminConfig() : PropertiesDocument(kAdminKeys) {}
QDataJDBCConfig::QDataJDBCConfig() : PropertiesDocument(kJdbcKeys) {}

int QDataSGSConfig::SetValue(int id, const std::string& value) {
    return isField(id) ? PropertiesDocument::SetValue(id, value) : kUnknownField;
}

int QDataSGSConfig::GetValue(int id, std::string& value) {
    return isField(id) ? PropertiesDocument::GetValue(id, value) : kUnknownField;
}

int QDataSGSConfig::SetAddressValue(int id, const std::string& address) {
    if (id != kReportIp && id != kReportInnerIp) return kUnknownField;
    SetValue(id, address);
    return kDone;
}

int QDataSGSConfig::SetReportIp(const std::string& address) {
    SetAddressValue(kReportIp, address);
    return SetAddressValue(kReportInnerIp, address);
}

int QDataQrtFtsConfig::SetAddressValue(int id, const std::string& address) {
    if (id != kReportIp) return kUnknownField;
    SetValue(id, address);
    return kDone;
}

int QDataQrtWebConfig::SetAddressHost(int id, const std::string& host) {
    if (!isField(id)) return kUnknownField;
    if (id == kMysqlJdbcUrl) return kDone;
    kbl::DMutexGuard guard(m_lock);
    auto value = stored(keyOf(id));
    if (!value) return kFailed;
    if (id == kPlxTOutAddress) {
        if (!isOuterAddressShared()) return kDone;
        if (value->empty()) value = stored(keyOf(kPlxTAddress)).value_or("");
    }
    replaceHost(*value, host);
    store(keyOf(id), *value);
    return kDone;
}

int QDataQrtWebConfig::SetAddress(int id, const std::string& port) {
    if (id != kPlxTAddress && id != kPlxTOutAddress && id != kServerIp) return kFailed;
    const std::string key = id == kServerIp ? "serverIp" : keyOf(id);
    kbl::DMutexGuard guard(m_lock);
    auto value = stored(key);
    if (!value) return kFailed;
    if (id == kPlxTOutAddress && !isOuterAddressShared()) return kDone;
    size_t colon = value->rfind(':');
    if (colon == std::string::npos) return kFailed;
    size_t end = std::min(value->find_first_not_of(kDigits, colon + 1), value->size());
    if (end == colon + 1 && end < value->size()) return kFailed;  // no port behind the ":"
    store(key, value->replace(colon + 1, end - colon - 1, port));
    return kDone;
}

bool QDataQrtWebConfig::isOuterAddressShared() {
    std::string inner, outer;
    GetValue(kPlxTAddress, inner);
    GetValue(kPlxTOutAddress, outer);
    return outer.empty() || hostOf(outer) == hostOf(inner);
}

int QDataQrtWebConfig::SetAllAddresses(const std::string& host) {
    int result = kDone;
    for (int id = kMessagePath; id >= kMysqlJdbcUrl; --id) result = SetAddressHost(id, host);
    return result;
}

int QDataAdminConfig::SetValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    int result = PropertiesDocument::SetValue(id, value);
    if (result != kDone && isField(id)) append(id, value);
    return result;
}

int QDataAdminConfig::GetValue(int id, std::string& value) {
    return id >= kZelkAddress ? PropertiesDocument::GetValue(id, value) : kDone;
}

}  // namespace zunp_client
