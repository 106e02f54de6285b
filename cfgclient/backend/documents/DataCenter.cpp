#include "cfgclient/backend/documents/DataCenter.h"

#include "platform/windows/Paths.h"

namespace zunp_client {

CDataCenter* CDataCenter::Instance() {
    static CDataCenter* const instance = new CDataCenter;
    return instance;
}

CDataCenter::CDataCenter() : m_appDir(QString::fromLocal8Bit(windows::programFolder())) {}

}  // namespace zunp_client
