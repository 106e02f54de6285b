#pragma once

#include <string>
#include <vector>

#include "cfgclient/backend/documents/StreamServerFields.h"
#include "cfgclient/backend/documents/base/XmlDocument.h"

namespace zunp_client {

// One iSCSI target of the SS server: address with port, and its login.
struct IscsiDiskPortal {
    std::string addr;
    std::string username;
    std::string password;
};

// SS.xml: the server's values, and its storage as two lists.
class QDataSsConfig : public XmlDocument, public StreamServerFields {
  public:
    enum {
        kPacketTimeLen = 19,
        kTimeZoneDiff,
        kLogInfoEnable,
        kLogInfoLevel,
        kLogInfoFilename,
        kConsoleLogEnable,
        kDVRLoginExtension,
        kThreadNum,
        kThreadReceivPriority,
        kISCSIDiskNum,
        kPortals,
        kVirtualDiskNum = 36,
        kVirtualDisks,
        kMTSRtspListenAddr = 40
    };

    QDataSsConfig();

    // The id chooses the one list that is handed over. Getting appends to the caller's list.
    virtual int GetDiskLists(int id, std::vector<IscsiDiskPortal>& portals,
                             std::vector<std::string>& disks);
    virtual int SetDiskLists(int id, const std::vector<IscsiDiskPortal>& portals,
                             const std::vector<std::string>& disks);
};

}  // namespace zunp_client
