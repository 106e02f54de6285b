#pragma once

#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/XmlDocument.h"

namespace zunp_client {

// PTS.xml: the server of pictures and plate identification, and the folders it stores in.
class QDataPtsConfig : public XmlDocument {
  public:
    enum {
        kServerId = 1,
        kBLS,
        kListenInfo,
        kGrade,
        kRtpPacketLen,
        kRtpPacketBufSize,
        kRtpPortBegin,
        kRtpPortEnd,
        kMaxRtpSession,
        kRtpListenIP,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath,
        kIdentifyType,
        kForceIdentify,
        kIdentifyDLLNum,
        kIdentifySubscribeDequeSize,
        kIdentifyUnSubDequeSize,
        kPCSCommRefreshTime,
        kEASCommUser,
        kEASCommPassword,
        kPicWidth,
        kPicHeight,
        kMaxReserveDay,
        kMaxRecordReserveDay,
        kClearTime,
        kReserveDiskSpace,
        kStoragePaths = 34,
        kPtsUseCache,
        kPtsCacheDBName,
        kCacheSubscribeDirtyThreshold,
        kCacheUnSubDirtyThreshold,
        kCacheSubscribeInsertThreshold,
        kCacheUnSubInsertThreshold,
        kLogLevel,
        kListenPort,
        kListenCount,
        kRecvAlarm,
        kDownPictureTime,
        kMaxPictureCount,
        kMaxDbCount,
        kDownPicture
    };

    QDataPtsConfig();

    virtual int GetStoragePaths(int id, std::vector<std::string>& paths);  // appends
    // Any id but kStoragePaths leaves the document without paths.
    virtual int SetStoragePaths(int id, const std::vector<std::string>& paths);
};

}  // namespace zunp_client
