#include "cfgclient/backend/documents/DataSsConfig.h"

namespace zunp_client {
namespace {

constexpr ListAttribute kPortalAttributes[] = {
    {"addr", 128, 128},
    {"username", 32, 32},
    {"password", 128, 128},
};
constexpr ListShape kPortalList = {"ISCSIDiskPortal", "ISCSIDiskNum", kPortalAttributes};

constexpr ListAttribute kDiskAttributes[] = {{"path", 128, 128}};
constexpr ListShape kDiskList = {"VirtualDisk", "VirtualDiskNum", kDiskAttributes};

using Ss = QDataSsConfig;
constexpr XmlRow kSs[] = {
    // behind StreamServerFields::kRows
    {Ss::kMTSRtspListenAddr, "MTSRtspListenAddr", 128},
    {Ss::kPacketTimeLen, "PacketTimeLen", kInteger},
    {Ss::kTimeZoneDiff, "TimeZoneDiff", kInteger},
    {kRequired, "LogInfo"},
    {Ss::kLogInfoEnable, "LogInfo@enable", 4},
    {Ss::kLogInfoLevel, "LogInfo@level", 4},
    {Ss::kLogInfoFilename, "LogInfo@filename", 128},
    {kRequired, "ConsoleLog"},
    {Ss::kConsoleLogEnable, "ConsoleLog@enable", 4},
    {Ss::kDVRLoginExtension, "DVRLoginExtension", 16},
    {Ss::kThreadNum, "ThreadNum", kInteger},
    {Ss::kThreadReceivPriority, "ThreadReceivPriority", kInteger},
    {Ss::kISCSIDiskNum, "Disk_Config/ISCSIDisk/ISCSIDiskNum", kInteger, kLoadOnly},
    {Ss::kPortals, "Disk_Config/ISCSIDisk", 0, 0, nullptr, &kPortalList},
    {Ss::kVirtualDiskNum, "Disk_Config/VirtualDisk/VirtualDiskNum", kInteger, kLoadOnly},
    {Ss::kVirtualDisks, "Disk_Config/VirtualDisk", 0, 0, nullptr, &kDiskList},
    {30, nullptr, 128},
    {31, nullptr, 128},
    {32, nullptr, 128},
    {33, nullptr, 128},
    {34, nullptr, 128},
    {35, nullptr, 128},
    {38, nullptr, 256},
    {39, nullptr, 256},
};

}  // namespace

QDataSsConfig::QDataSsConfig() : XmlDocument("Config", StreamServerFields::kRows, kSs) {
    for (Entry& entry : m_entries)
        if (entry.field.isInteger()) entry.field.load("-1");  // not known yet
}

int QDataSsConfig::GetDiskLists(int id, std::vector<IscsiDiskPortal>& portals,
                                std::vector<std::string>& disks) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kPortals)
        for (const auto& portal : list(kPortals).entries)
            portals.push_back({portal[0], portal[1], portal[2]});
    if (id == kVirtualDisks)
        for (const auto& disk : list(kVirtualDisks).entries) disks.push_back(disk[0]);
    return kDone;
}

int QDataSsConfig::SetDiskLists(int id, const std::vector<IscsiDiskPortal>& portals,
                                const std::vector<std::string>& disks) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kPortals) {
        auto& entries = list(kPortals).entries;
        entries.clear();
        for (const auto& portal : portals)
            entries.push_back({portal.addr, portal.username, portal.password});
    }
    if (id == kVirtualDisks) {
        auto& entries = list(kVirtualDisks).entries;
        entries.clear();
        for (const auto& disk : disks) entries.push_back({disk});
    }
    return kDone;
}

}  // namespace zunp_client
