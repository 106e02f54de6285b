#include "cfgclient/backend/documents/DataPtsConfig.h"

namespace zunp_client {
namespace {

constexpr ListAttribute kPathAttributes[] = {{"TruePath", kUnlimited, kUnlimited, true}};
constexpr ListShape kPathList = {"StoragePath", nullptr, kPathAttributes};

using Pts = QDataPtsConfig;
constexpr XmlRow kPts[] = {
    {Pts::kServerId, "ServerId", kInteger},
    {Pts::kBLS, "BLS", 128},
    {Pts::kListenInfo, "ListenInfo", 128},
    {Pts::kGrade, "Grade", kInteger},
    {kRequired, "PtsRtp"},
    {Pts::kRtpPacketLen, "PtsRtp/RtpPacketLen", kInteger},
    {Pts::kRtpPacketBufSize, "PtsRtp/RtpPacketBufSize", kInteger},
    {Pts::kRtpPortBegin, "PtsRtp/RtpPortBegin", kInteger},
    {Pts::kRtpPortEnd, "PtsRtp/RtpPortEnd", kInteger},
    {Pts::kMaxRtpSession, "PtsRtp/MaxRtpSession", kInteger},
    {Pts::kRtpListenIP, "PtsRtp/RtpListenIP", 128},
    {Pts::kDatabaseType, "Database", kDatabase},
    {kRequired, "PlateIdentify"},
    {Pts::kIdentifyType, "PlateIdentify/IdentifyType", kInteger},
    {Pts::kForceIdentify, "PlateIdentify/ForceIdentify", kInteger},
    {Pts::kIdentifyDLLNum, "PlateIdentify/IdentifyDLLNum", kInteger},
    {Pts::kIdentifySubscribeDequeSize, "PlateIdentify/IdentifySubscribeDequeSize", kInteger},
    {Pts::kIdentifyUnSubDequeSize, "PlateIdentify/IdentifyUnSubDequeSize", kInteger},
    {kRequired, "PCSComm"},
    {Pts::kPCSCommRefreshTime, "PCSComm/RefreshTime", kInteger},
    {kRequired, "EASComm"},
    {Pts::kEASCommUser, "EASComm/User", 32},
    {Pts::kEASCommPassword, "EASComm/Password", 128},
    {kRequired, "PICSIZE"},
    {Pts::kPicWidth, "PICSIZE/PicWidth", kInteger},
    {Pts::kPicHeight, "PICSIZE/PicHeight", kInteger},
    {kRequired, "DiskStorage"},
    {Pts::kMaxReserveDay, "DiskStorage/MaxReserveDay", kInteger},
    {Pts::kMaxRecordReserveDay, "DiskStorage/MaxRecordReserveDay", kInteger},
    {Pts::kClearTime, "DiskStorage/ClearTime", kInteger},
    {Pts::kReserveDiskSpace, "DiskStorage/ReserveDiskSpace", 64},
    {32, nullptr, 128},
    {33, nullptr, 256},
    {Pts::kStoragePaths, "DiskStorage/StoragePaths", 0, kUtf8, nullptr, &kPathList},
    {kRequired, "CacheStorage"},
    {Pts::kPtsUseCache, "CacheStorage/PtsUseCache", kInteger},
    {Pts::kPtsCacheDBName, "CacheStorage/PtsCacheDBName", 32},
    {Pts::kCacheSubscribeDirtyThreshold, "CacheStorage/CacheSubscribeDirtyThreshold", kInteger},
    {Pts::kCacheUnSubDirtyThreshold, "CacheStorage/CacheUnSubDirtyThreshold", kInteger},
    {Pts::kCacheSubscribeInsertThreshold, "CacheStorage/CacheSubscribeInsertThreshold", kInteger},
    {Pts::kCacheUnSubInsertThreshold, "CacheStorage/CacheUnSubInsertThreshold", kInteger},
    {kRequired, "Log"},
    {Pts::kLogLevel, "Log/Level", kInteger},
    {kRequired, "AutoReg"},
    {Pts::kListenPort, "AutoReg/HV/ListenPort", kInteger},
    {Pts::kListenCount, "AutoReg/HV/ListenCount", kInteger},
    {Pts::kRecvAlarm, "RecvAlarm", kInteger},
    {Pts::kDownPictureTime, "DownPictureTime", kInteger},
    {Pts::kMaxPictureCount, "MaxPictureCount", kInteger},
    {Pts::kMaxDbCount, "MaxDbCount", kInteger},
    {Pts::kDownPicture, "DownPicture", kInteger},
};

}  // namespace

QDataPtsConfig::QDataPtsConfig() : XmlDocument("PTSConfig", kPts) {}

int QDataPtsConfig::GetStoragePaths(int id, std::vector<std::string>& paths) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kStoragePaths)
        for (const auto& path : list(id).entries) paths.push_back(path[0]);
    return kDone;
}

int QDataPtsConfig::SetStoragePaths(int id, const std::vector<std::string>& paths) {
    kbl::DMutexGuard guard(m_lock);
    auto& entries = list(kStoragePaths).entries;
    entries.clear();
    if (id == kStoragePaths)
        for (const auto& path : paths) entries.push_back({path});
    return kDone;
}

}  // namespace zunp_client
