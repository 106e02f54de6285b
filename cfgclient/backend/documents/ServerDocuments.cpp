#include "cfgclient/backend/documents/ServerDocuments.h"

#include "cfgclient/backend/documents/StreamServerFields.h"
#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

using Cms = QDataCmsConfig;
constexpr XmlRow kCms[] = {
    {Cms::kServerId, "ServerId", kInteger},
    {Cms::kListenInfo, "ListenInfo", 128},
    {Cms::kLogInfoLevel, "LogInfo@level", 4},
    {Cms::kLogInfoFilename, "LogInfo@filename", 128},
    {Cms::kConsoleLogLevel, "ConsoleLog@level", 4},
    {Cms::kExpires, "Expires", kInteger},
    {Cms::kReconnInterval, "ReconnInterval", kInteger},
    {Cms::kAlarmPreRecordDelay, "AlarmPreRecordDelay", kInteger},
    {Cms::kAlarmPreRecordRetryInterval, "AlarmPreRecordRetryInterval", kInteger},
    {Cms::kDatabaseType, "Database", kDatabase},
    {kRequired, "DatabaseCommon"},
    {Cms::kDatabaseCommonType, "DatabaseCommon@type", 4, kLoadOnly},
    {Cms::kDatabaseCommonName, "DatabaseCommon@name", 32, kLoadOnly},
    {Cms::kDatabaseCommonUser, "DatabaseCommon@user", 32, kLoadOnly},
    {Cms::kDatabaseCommonPassword, "DatabaseCommon@password", 128, kLoadOnly},
    {Cms::kDatabaseCommonHost, "DatabaseCommon@host", 128, kLoadOnly},
    {Cms::kDatabaseCommonPort, "DatabaseCommon@port", 16},
    {Cms::kDatabaseCommonPath, "DatabaseCommon@path", 256, kLoadOnly},
    {Cms::kIdleCameraCheckInterval, "IdleCameraCheckInterval", kInteger},
    {Cms::kWebIp, "web@ip", 128, 0, "127.0.0.1"},
    {Cms::kWebPort, "web@port", 16, 0, "80"},
    {Cms::kRegisterMethod, "RegisterMethod", 16},
};

using Dms = QDataDmsConfig;
constexpr XmlRow kDms[] = {
    {Dms::kServerId, "ServerId", kInteger},
    {Dms::kServerType, "ServerType", 16},
    {Dms::kModel, "Model", 32},
    {Dms::kBLS, "BLS", 128},
    {Dms::kDmsListenInfo, "DmsListenInfo", 128},
    {Dms::kInitPassword, "InitPassword", 128},
    {Dms::kEncrypt, "Encrypt", 16},
    {Dms::kAlarmLimite, "AlarmLimite", kInteger},
    {Dms::kCapacity, "Capacity", kInteger},
    {Dms::kQDeviceStateTimeInte, "QDeviceStateTimeInte", kInteger},
    {kRequired, "DmsTcpInfo"},
    {Dms::kTcpListenInfo, "DmsTcpInfo/TcpListenInfo", 128},
    {Dms::kHttpEnableToken, "DmsTcpInfo/HttpEnableToken", 16},
    {Dms::kTcpDmzAddr1, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {Dms::kTcpDmzAddr2, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {Dms::kTcpDmzAddr3, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {Dms::kTcpDmzAddr4, "DmsTcpInfo/TcpDmzAddr", 128, kInSequenceOfAny},
    {Dms::kAlarmExEnable, "AlarmExEnable", 16},
    {Dms::kAlarmExInterval, "AlarmExInterval", kInteger},
    {Dms::kIVSEnable, "IVSEnable", 16},
    {Dms::kIVSPicStoragePath, "IVSPicStoragePath", 256},
};

using Mts = QDataMtsConfig;
constexpr XmlRow kMts[] = {
    // behind StreamServerFields::kRows
    {kRequired, "LogInfo"},
    {Mts::kLogInfoEnable, "LogInfo@enable", 4},
    {Mts::kLogInfoLevel, "LogInfo@level", 4},
    {Mts::kLogInfoFilename, "LogInfo@filename", 128},
    {kRequired, "ConsoleLog"},
    {Mts::kConsoleLogEnable, "ConsoleLog@enable", 4},
    {Mts::kDVRLoginExtension, "DVRLoginExtension", 16},
    {Mts::kThreadNum, "ThreadNum", kInteger},
    {Mts::kThreadReceivPriority, "ThreadReceivPriority", kInteger},
};

using Vms = QDataVmsConfig;
constexpr XmlRow kVms[] = {
    {Vms::kServerId, "ServerId", kInteger},
    {Vms::kServerType, "ServerType", 16},
    {Vms::kCMS, "CMS", 128},
    {Vms::kInitPassword, "InitPassword", 128},
    {Vms::kEncrypt, "Encrypt", 16},
    {Vms::kRtpProtocol, "RtpProtocol", 32},
    {Vms::kTransModel, "TransModel", 32},
    {Vms::kCapacity, "Capacity", kInteger},
    {Vms::kRTPPortBegin, "RTPPortBegin", kInteger},
    {Vms::kRTPPortEnd, "RTPPortEnd", kInteger},
    {kRequired, "Database"},
    {Vms::kDatabaseType, "Database@type", 4},
    {Vms::kDatabaseName, "Database@name", 32},
    {Vms::kDatabaseUser, "Database@user", 32},
    {Vms::kDatabasePassword, "Database@password", 128},
    {Vms::kDatabaseHost, "Database@host", 128},
    // The port in the file is not the client's to change.
    {Vms::kDatabasePort, nullptr, kInteger},
    {Vms::kDatabasePath, "Database@path", 256},
};

using Mgw = QDataMgwConfig;
constexpr XmlRow kMgw[] = {
    {Mgw::kListenInfo, "ListenInfo", 128},
    {kRequired, "MGWTCPInfo", 0, kSaveOnly},
    {Mgw::kListenInfo, "MGWTCPInfo/TCPMGWAddr", 128, kSaveOnly},
    {Mgw::kBLS, "BLS", 128},
    {Mgw::kDatabaseType, "Database", kDatabase},
};

using Adp = QDataADPConfig;
constexpr XmlRow kAdp[] = {
    {Adp::kServerId, "ServerId", kInteger},
    {Adp::kServerType, "ServerType", 16},
    {Adp::kBLS, "BLS", 128},
    {kRequired, "ADPTcpInfo"},
    {Adp::kTcpListenInfo, "ADPTcpInfo/TcpListenInfo", 128},
    {Adp::kHttpEnableToken, "ADPTcpInfo/HttpEnableToken", 16},
    {Adp::kTcpADPAddr, "ADPTcpInfo/TcpADPAddr", 128},
    {Adp::kTcpADPAddr1, "ADPTcpInfo/TcpADPAddr1", 128},
    {Adp::kTcpADPAddr2, "ADPTcpInfo/TcpADPAddr2", 128},
    {Adp::kTcpADPAddr3, "ADPTcpInfo/TcpADPAddr3", 128},
};

using Ads = QDataAdsConfig;
constexpr XmlRow kAds[] = {
    {Ads::kServerId, "ServerId", kInteger},
    {Ads::kServerType, "ServerType", 16},
    {Ads::kBLS, "BLS", 128},
    {kRequired, "ADSTcpInfo"},
    {Ads::kTcpListenInfo, "ADSTcpInfo/TcpListenInfo", 128},
    {Ads::kHttpEnableToken, "ADSTcpInfo/HttpEnableToken", 16},
    {Ads::kTcpADSAddr, "ADSTcpInfo/TcpADSAddr", 128},
    {Ads::kTcpADSAddr1, "ADSTcpInfo/TcpADSAddr1", 128},
    {Ads::kTcpADSAddr2, "ADSTcpInfo/TcpADSAddr2", 128},
    {Ads::kTcpADSAddr3, "ADSTcpInfo/TcpADSAddr3", 128},
    {Ads::kDatabaseType, "Database", kDatabase, kNumberPort},
    {kRequired, "Dispatch"},
    {Ads::kDispatchThreadamount, "Dispatch@threadamount", 16},
    {Ads::kDispatchQueuesize, "Dispatch@queuesize", 16},
    {Ads::kDispatchPrintlog, "Dispatch@printlog", 16},
    {Ads::kIVSEnable, "IVSEnable", 16},
    {Ads::kIVSPicStoragePath, "IVSPicStoragePath", 256},
};

using Ars = QDataArsConfig;
constexpr XmlRow kArs[] = {
    {Ars::kServerId, "ServerId", kInteger},
    {Ars::kServerType, "ServerType", 16},
    {Ars::kBLS, "BLS", 128},
    {Ars::kVirDevListenIP, "VirDevListenIP", 128},
    {Ars::kARSIP1, "ARSIP1", 128},
    {Ars::kARSIP2, "ARSIP2", 128},
    {Ars::kARSIP3, "ARSIP3", 128},
    {Ars::kARSIP4, "ARSIP4", 128},
    {Ars::kRegListenAddr, "RegListenAddr", 128},
    {Ars::kStreamType, "StreamType", kInteger},
};

using PcpsSip = QDataPCPSSipConfig;
constexpr XmlRow kPcpsSip[] = {
    {kNoId, "DeviceSipPort", kInteger},          {kNoId, "ServerID", 128},
    {PcpsSip::kServer, "Server", 128, kSetOnly}, {kNoId, "KeepLiveTimeout", kInteger},
    {kNoId, "RegisterAuthType", kInteger},
};

using Asc = QDataAscConfig;
constexpr XmlRow kAsc[] = {
    {Asc::kCMS, "CMS", 128},
    {Asc::kASCUnitID, "ASC@unitID", 16},
    {Asc::kASC, "ASC", 128},
    {Asc::kDMZ1, "DMZ", 128, kInSequence},
    {Asc::kDMZ2, "DMZ", 128, kInSequence},
    {Asc::kDMZ3, "DMZ", 128, kInSequence},
    {Asc::kDMZ4, "DMZ", 128, kInSequence},
    {kRequired, "Database"},
    {Asc::kDatabaseType, "Database@type", 4},
    {Asc::kDatabaseName, "Database@name", 32},
    {Asc::kDatabaseUser, "Database@user", 32},
    {Asc::kDatabasePassword, "Database@password", 128},
    {Asc::kDatabaseHost, "Database@host", 128},
    {Asc::kDatabasePort, "Database@port", kInteger},
    {Asc::kDatabasePath, "Database@path", 256, kSetOnly},
};

using Pes = QDataPesConfig;
constexpr XmlRow kPes[] = {
    {Pes::kCMS, "CMS", 128},
    {Pes::kPESUnitID, "PES@unitID", 16},
    {Pes::kPES, "PES", 128, kExisting},
    {Pes::kDMZ1, "DMZ", 128, kInSequence},
    {Pes::kDMZ2, "DMZ", 128, kInSequence},
    {Pes::kDMZ3, "DMZ", 128, kInSequence},
    {Pes::kDMZ4, "DMZ", 128, kInSequence},
};

using Pcs = QDataPcsConfig;
constexpr XmlRow kPcs[] = {
    {Pcs::kListenInfo, "ListenInfo", 128},
    {Pcs::kDatabaseType, "Database", kDatabase},
    {Pcs::kLogLevel, "LogLevel", kInteger},
    {Pcs::kGrade, "grade", kInteger},
};

using Eas = QDataEasConfig;
constexpr XmlRow kEas[] = {
    {Eas::kServerId, "ServerId", kInteger},
    {Eas::kBLSIP, "BLSIP", 128},
    {kRequired, "PCSComm"},
    {Eas::kPCSCommRefreshTime, "PCSComm/RefreshTime", kInteger},
    {kRequired, "PTSComm"},
    {Eas::kPTSCommRefreshTime, "PTSComm/RefreshTime", kInteger},
    {kRequired, "VELHandle"},
    {Eas::kVELHandleClearTime, "VELHandle/ClearTime", kInteger},
    {kRequired, "FRHandle"},
    {Eas::kFRHandleClearTime, "FRHandle/ClearTime", kInteger},
    {kRequired, "EASFunction"},
    {Eas::kFunctionMark, "EASFunction/FunctionMark", kInteger},
    {Eas::kDatabaseType, "Database", kDatabase},
    {kRequired, "LogInfo"},
    {Eas::kLogInfoLevel, "LogInfo@level", 20},
};

using QrtDms = QDataQrtDmsConfig;
constexpr XmlRow kQrtDms[] = {
    {QrtDms::kDevReportIP, "DevReportIP", 128},
    {QrtDms::kClientReportIP, "ClientReportIP", 128},
};

}  // namespace

QDataCmsConfig::QDataCmsConfig() : XmlDocument("CMS_Config", kCms) {}
QDataDmsConfig::QDataDmsConfig() : XmlDocument("DmsSystem", kDms) {}
QDataMtsConfig::QDataMtsConfig() : XmlDocument("Config", StreamServerFields::kRows, kMts) {}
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

// The common database follows what a page has changed of the main one; only its port is its own.
int QDataCmsConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    Node common = m_dom.child("CMS_Config").child("DatabaseCommon");
    saveField(common, "@type", field(kDatabaseType));
    saveField(common, "@name", field(kDatabaseName));
    saveField(common, "@user", field(kDatabaseUser));
    saveField(common, "@password", field(kDatabasePassword));
    saveField(common, "@host", field(kDatabaseHost));
    saveField(common, "@path", field(kDatabasePath));
    return XmlDocument::Save();
}

int QDataPCPSSipConfig::SetValue(int id, const std::string& host) {
    kbl::DMutexGuard guard(m_lock);
    if (id != kServer) return kDone;
    const std::string& server = field(kServer).text();
    size_t port = server.find(':');
    field(kServer).set(host + (port == std::string::npos ? ":5060" : server.substr(port)));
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
    field(kDevReportIP).set(address);
    field(kClientReportIP).set(address);
}

}  // namespace zunp_client
