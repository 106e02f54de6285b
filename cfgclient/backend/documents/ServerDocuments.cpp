#include "cfgclient/backend/documents/ServerDocuments.h"

#include "cfgclient/backend/documents/StreamServerTable.h"
#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

constexpr XmlRow kCms[] = {
    {1, "ServerId", kInteger},
    {2, "ListenInfo", 128},
    {3, "LogInfo@level", 4},
    {4, "LogInfo@filename", 128},
    {5, "ConsoleLog@level", 4},
    {6, "Expires", kInteger},
    {7, "ReconnInterval", kInteger},
    {8, "AlarmPreRecordDelay", kInteger},
    {9, "AlarmPreRecordRetryInterval", kInteger},
    {10, "Database", kDatabase},
    {kRequired, "DatabaseCommon"},
    {17, "DatabaseCommon@type", 4, kLoadOnly},
    {18, "DatabaseCommon@name", 32, kLoadOnly},
    {19, "DatabaseCommon@user", 32, kLoadOnly},
    {20, "DatabaseCommon@password", 128, kLoadOnly},
    {21, "DatabaseCommon@host", 128, kLoadOnly},
    {22, "DatabaseCommon@port", 16},
    {23, "DatabaseCommon@path", 256, kLoadOnly},
    {25, "IdleCameraCheckInterval", kInteger},
    {26, "web@ip", 128, 0, "127.0.0.1"},
    {27, "web@port", 16, 0, "80"},
    {29, "RegisterMethod", 16},
};

constexpr XmlRow kDms[] = {
    {1, "ServerId", kInteger},
    {2, "ServerType", 16},
    {3, "Model", 32},
    {4, "BLS", 128},
    {5, "DmsListenInfo", 128},
    {6, "InitPassword", 128},
    {7, "Encrypt", 16},
    {8, "AlarmLimite", kInteger},
    {9, "Capacity", kInteger},
    {10, "QDeviceStateTimeInte", kInteger},
    {kRequired, "DmsTcpInfo"},
    {11, "DmsTcpInfo/TcpListenInfo", 128},
    {12, "DmsTcpInfo/HttpEnableToken", 16},
    {13, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {14, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {15, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {16, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {17, "AlarmExEnable", 16},
    {18, "AlarmExInterval", kInteger},
    {19, "IVSEnable", 16},
    {20, "IVSPicStoragePath", 256},
};

constexpr XmlRow kMts[] = {
    // behind kStreamServer
    {kRequired, "LogInfo"},
    {19, "LogInfo@enable", 4},
    {20, "LogInfo@level", 4},
    {21, "LogInfo@filename", 128},
    {kRequired, "ConsoleLog"},
    {22, "ConsoleLog@enable", 4},
    {23, "DVRLoginExtension", 16},
    {24, "ThreadNum", kInteger},
    {25, "ThreadReceivPriority", kInteger},
};

constexpr XmlRow kVms[] = {
    {1, "ServerId", kInteger},
    {2, "ServerType", 16},
    {3, "CMS", 128},
    {4, "InitPassword", 128},
    {5, "Encrypt", 16},
    {6, "RtpProtocol", 32},
    {7, "TransModel", 32},
    {8, "Capacity", kInteger},
    {9, "RTPPortBegin", kInteger},
    {10, "RTPPortEnd", kInteger},
    {kRequired, "Database"},
    {11, "Database@type", 4},
    {12, "Database@name", 32},
    {13, "Database@user", 32},
    {14, "Database@password", 128},
    {15, "Database@host", 128},
    // The port in the file is not the client's to change.
    {16, nullptr, kInteger},
    {17, "Database@path", 256},
};

constexpr XmlRow kMgw[] = {
    {1, "ListenInfo", 128},
    {kRequired, "MGWTCPInfo", 0, kSaveOnly},
    {1, "MGWTCPInfo/TCPMGWAddr", 128, kSaveOnly},
    {2, "BLS", 128},
    {3, "Database", kDatabase},
};

constexpr XmlRow kAdp[] = {
    {1, "ServerId", kInteger},
    {2, "ServerType", 16},
    {3, "BLS", 128},
    {kRequired, "ADPTcpInfo"},
    {4, "ADPTcpInfo/TcpListenInfo", 128},
    {5, "ADPTcpInfo/HttpEnableToken", 16},
    {6, "ADPTcpInfo/TcpADPAddr", 128},
    {7, "ADPTcpInfo/TcpADPAddr1", 128},
    {8, "ADPTcpInfo/TcpADPAddr2", 128},
    {9, "ADPTcpInfo/TcpADPAddr3", 128},
};

constexpr XmlRow kAds[] = {
    {1, "ServerId", kInteger},
    {2, "ServerType", 16},
    {3, "BLS", 128},
    {kRequired, "ADSTcpInfo"},
    {4, "ADSTcpInfo/TcpListenInfo", 128},
    {5, "ADSTcpInfo/HttpEnableToken", 16},
    {6, "ADSTcpInfo/TcpADSAddr", 128},
    {7, "ADSTcpInfo/TcpADSAddr1", 128},
    {8, "ADSTcpInfo/TcpADSAddr2", 128},
    {9, "ADSTcpInfo/TcpADSAddr3", 128},
    {10, "Database", kDatabase, kNumberPort},
    {kRequired, "Dispatch"},
    {17, "Dispatch@threadamount", 16},
    {18, "Dispatch@queuesize", 16},
    {19, "Dispatch@printlog", 16},
    {20, "IVSEnable", 16},
    {22, "IVSPicStoragePath", 256},
};

constexpr XmlRow kArs[] = {
    {1, "ServerId", kInteger},    {2, "ServerType", 16}, {3, "BLS", 128},
    {4, "VirDevListenIP", 128},   {5, "ARSIP1", 128},    {6, "ARSIP2", 128},
    {7, "ARSIP3", 128},           {8, "ARSIP4", 128},    {9, "RegListenAddr", 128},
    {10, "StreamType", kInteger},
};

constexpr XmlRow kPcpsSip[] = {
    {kNoId, "DeviceSipPort", kInteger},    {kNoId, "ServerID", 128},
    {1, "Server", 128, kSetOnly},          {kNoId, "KeepLiveTimeout", kInteger},
    {kNoId, "RegisterAuthType", kInteger},
};

constexpr XmlRow kAsc[] = {
    {1, "CMS", 128},
    {2, "ASC@unitID", 16},
    {3, "ASC", 128},
    {4, "DMZ", 128, kInSequence},
    {5, "DMZ", 128, kInSequence},
    {6, "DMZ", 128, kInSequence},
    {7, "DMZ", 128, kInSequence},
    {kRequired, "Database"},
    {8, "Database@type", 4},
    {9, "Database@name", 32},
    {10, "Database@user", 32},
    {11, "Database@password", 128},
    {12, "Database@host", 128},
    {13, "Database@port", kInteger},
    {14, "Database@path", 256, kSetOnly},
};

constexpr XmlRow kPes[] = {
    {1, "CMS", 128},
    {2, "PES@unitID", 16},
    {3, "PES", 128, kExisting},
    {4, "DMZ", 128, kInSequence},
    {5, "DMZ", 128, kInSequence},
    {6, "DMZ", 128, kInSequence},
    {7, "DMZ", 128, kInSequence},
};

constexpr XmlRow kPcs[] = {
    {1, "ListenInfo", 128},
    {2, "Database", kDatabase},
    {9, "LogLevel", kInteger},
    {10, "grade", kInteger},
};

constexpr XmlRow kEas[] = {
    {1, "ServerId", kInteger},  {2, "BLSIP", 128},
    {kRequired, "PCSComm"},     {3, "PCSComm/RefreshTime", kInteger},
    {kRequired, "PTSComm"},     {4, "PTSComm/RefreshTime", kInteger},
    {kRequired, "VELHandle"},   {5, "VELHandle/ClearTime", kInteger},
    {kRequired, "FRHandle"},    {6, "FRHandle/ClearTime", kInteger},
    {kRequired, "EASFunction"}, {7, "EASFunction/FunctionMark", kInteger},
    {8, "Database", kDatabase}, {kRequired, "LogInfo"},
    {15, "LogInfo@level", 20},
};

constexpr XmlRow kQrtDms[] = {
    {1, "DevReportIP", 128},
    {2, "ClientReportIP", 128},
};

}  // namespace

QDataCmsConfig::QDataCmsConfig() : XmlDocument("CMS_Config", kCms) {}
QDataDmsConfig::QDataDmsConfig() : XmlDocument("DmsSystem", kDms) {}
QDataMtsConfig::QDataMtsConfig() : XmlDocument("Config", kStreamServer, kMts) {}
QDataVmsConfig::QDataVmsConfig() : XmlDocument("VMS_Config", kVms) {}
QDataMgwConfig::QDataMgwConfig() : XmlDocument("AS_Config", kMgw) {}
QDataADPConfig::QDataADPConfig() : XmlDocument("ADPSystem", kAdp) {}
QDataAdsConfig::QDataAdsConfig() : XmlDocument("ADSSystem", kAds) {}
QDataArsConfig::QDataArsConfig() : XmlDocument("ARSConfig", kArs) {}
QDataPCPSSipConfig::QDataPCPSSipConfig() : XmlDocument("SipModuleInfo", kPcpsSip) {}
QDataAscConfig::QDataAscConfig() : XmlDocument("ASCConfig", kAsc) {}
QDataPesConfig::QDataPesConfig() : XmlDocument("PESConfig", kPes) {}
QDataPcsConfig::QDataPcsConfig() : XmlDocument("PCSConfig", kPcs) {}
QDataEasConfig::QDataEasConfig() : XmlDocument("EAS_Config", kEas) {}
QDataQrtDmsConfig::QDataQrtDmsConfig() : XmlDocument("Config", kQrtDms) {}

// The common database follows the main one when a page has set that; only its port is its own.
int QDataCmsConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    bool databaseSet = false;
    for (int id = 10; id <= 16; ++id) databaseSet |= field(id).isSet();
    if (databaseSet) {
        Node common = m_dom.child("CMS_Config").child("DatabaseCommon");
        saveField(common, "@type", field(10));
        saveField(common, "@name", field(11));
        saveField(common, "@user", field(12));
        saveField(common, "@password", field(13));
        saveField(common, "@host", field(14));
        saveField(common, "@path", field(16));
    }
    return XmlDocument::Save();
}

int QDataPCPSSipConfig::SetValue(int id, const std::string& host) {
    kbl::DMutexGuard guard(m_lock);
    if (id != 1) return kDone;
    const std::string& server = field(1).text();
    size_t port = server.find(':');
    field(1).set(host + (port == std::string::npos ? ":5060" : server.substr(port)));
    return kDone;
}

int QDataQrtDmsConfig::Load(const char* path, int length, int* status) {
    kbl::DMutexGuard guard(m_lock);
    if (windows::lastSeparator(path) != std::string::npos)
        return XmlDocument::Load(path, length, status);
    m_path = path;
    return kNoFile;
}

void QDataQrtDmsConfig::SetReportIp(const std::string& address) {
    kbl::DMutexGuard guard(m_lock);
    field(1).set(address);
    field(2).set(address);
}

}  // namespace zunp_client
