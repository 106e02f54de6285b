#include "cfgclient/backend/documents/DataPtsConfig.h"

namespace zunp_client {
namespace {

constexpr ListAttribute kPathAttributes[] = {{"TruePath", 256, 128, true}};
constexpr ListShape kPathList = {"StoragePath", nullptr, kPathAttributes};

constexpr XmlRow kPts[] = {
    {1, "ServerId", kInteger},
    {2, "BLS", 128},
    {3, "ListenInfo", 128},
    {4, "Grade", kInteger},
    {kRequired, "PtsRtp"},
    {5, "PtsRtp/RtpPacketLen", kInteger},
    {6, "PtsRtp/RtpPacketBufSize", kInteger},
    {7, "PtsRtp/RtpPortBegin", kInteger},
    {8, "PtsRtp/RtpPortEnd", kInteger},
    {9, "PtsRtp/MaxRtpSession", kInteger},
    {10, "PtsRtp/RtpListenIP", 128},
    {11, "Database", kDatabase},
    {kRequired, "PlateIdentify"},
    {18, "PlateIdentify/IdentifyType", kInteger},
    {19, "PlateIdentify/ForceIdentify", kInteger},
    {20, "PlateIdentify/IdentifyDLLNum", kInteger},
    {21, "PlateIdentify/IdentifySubscribeDequeSize", kInteger},
    {22, "PlateIdentify/IdentifyUnSubDequeSize", kInteger},
    {kRequired, "PCSComm"},
    {23, "PCSComm/RefreshTime", kInteger},
    {kRequired, "EASComm"},
    {24, "EASComm/User", 32},
    {25, "EASComm/Password", 128},
    {kRequired, "PICSIZE"},
    {26, "PICSIZE/PicWidth", kInteger},
    {27, "PICSIZE/PicHeight", kInteger},
    {kRequired, "DiskStorage"},
    {28, "DiskStorage/MaxReserveDay", kInteger},
    {29, "DiskStorage/MaxRecordReserveDay", kInteger},
    {30, "DiskStorage/ClearTime", kInteger},
    {31, "DiskStorage/ReserveDiskSpace", 64},
    {32, nullptr, 128},
    {33, nullptr, 256},
    {QDataPtsConfig::kStoragePaths, "DiskStorage/StoragePaths", 0, 0, nullptr, &kPathList},
    {kRequired, "CacheStorage"},
    {35, "CacheStorage/PtsUseCache", kInteger},
    {36, "CacheStorage/PtsCacheDBName", 32},
    {37, "CacheStorage/CacheSubscribeDirtyThreshold", kInteger},
    {38, "CacheStorage/CacheUnSubDirtyThreshold", kInteger},
    {39, "CacheStorage/CacheSubscribeInsertThreshold", kInteger},
    {40, "CacheStorage/CacheUnSubInsertThreshold", kInteger},
    {kRequired, "Log"},
    {41, "Log/Level", kInteger},
    {kRequired, "AutoReg"},
    {42, "AutoReg/HV/ListenPort", kInteger},
    {43, "AutoReg/HV/ListenCount", kInteger},
    {44, "RecvAlarm", kInteger},
    {45, "DownPictureTime", kInteger},
    {46, "MaxPictureCount", kInteger},
    {47, "MaxDbCount", kInteger},
    {48, "DownPicture", kInteger},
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
