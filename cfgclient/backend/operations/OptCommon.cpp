#include "cfgclient/backend/operations/OptCommon.h"

#include <filesystem>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/backend/operations/ServerRequests.h"
#include "platform/kbl/Log.h"
#include "platform/windows/Paths.h"

namespace opt_net {
namespace {

constexpr char kStartScript[] = "/PLX/Util/startup.sh";
constexpr char kStopScript[] = "/PLX/Util/shutdown.sh";
constexpr char kInBackground[] = " &";

}  // namespace

COptCommon::COptCommon() {
    COptCommon::BuildFileCatalogue();
}

int COptCommon::BuildFileCatalogue() {
    const std::string folder = windows::programFolder();
    kbl::DMutexGuard lock(m_lock);
    int id = 0;
    for (const ConfigFile& file : ConfigFileCatalogue()) {
        m_paths.server[id] = file.serverPath;
        m_paths.local[id] = folder + file.localPath;
        ++id;
    }
    return 0;
}

COptCommon::Paths COptCommon::paths() {
    kbl::DMutexGuard lock(m_lock);
    return m_paths;
}

int COptCommon::GetFileCount() {
    return static_cast<int>(paths().server.size());
}

int COptCommon::GetAllConfig() {
    const Paths all = paths();
    return download(all.server, all.local);
}

int COptCommon::GetConfigFile(int id) {
    const Paths all = paths();
    if (!all.server.contains(id)) return -1;
    return download({{0, all.server.at(id)}}, {{0, all.local.at(id)}});
}

int COptCommon::download(const Names& server, const Names& local) {
    m_receiver.SetFiles(ZUNP_SIDE_RESPONSE, server, local);
    m_finished = m_receiving = m_receiveFailed = false;
    for (const auto& [id, path] : server) {
        if (requestFile(path) == 0) continue;
        m_receiveFailed = true;
        return -1;
    }
    return 0;
}

int COptCommon::OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                                  uint32_t* flags) {
    std::string name;
    const int result = m_receiver.OnMessage(socket, command, data, size, name, flags);
    KBL_LOG(4, "OnMessageCallBack:  RecvFile 结果 = %d", result);
    if (result == EM_ZUNP_NET_CALLBACK_ONE_OK) {
        m_receiving = true;
    } else if (result == EM_ZUNP_NET_CALLBACK_OK) {
        loadDocuments(paths().local);
        m_finished = true;
    } else if (result < 0) {
        m_receiveFailed = true;
    }
    return 0;
}

int COptCommon::GetState() {
    if (m_receiveFailed) return kFailed;
    if (m_finished) {
        CZunpNetClient::Instance()->Unbind(ZUNP_CMD_GET_FILE, this);
        return kFinished;
    }
    return m_receiving ? kFileArrived : kRunning;
}

int COptCommon::sendNext() {
    return m_sender.OnMessage(0, ZUNP_CMD_SEND_FILE, CZunpNetClient::Instance().get(), 0);
}

int COptCommon::SetAllConfig() {
    m_sendFailed = false;
    auto* documents = zunp_client::CDataCenter::Instance();
    documents->GetServerConfig()->Save();
    documents->GetStayupServiceConfig()->Save();

    const Paths all = paths();
    m_sender.SetFiles(ZUNP_SIDE_REQUEST, all.server, all.local);
    m_doneCount = 0;
    for (const auto& [id, path] : all.local) {
        const int result = sendNext();
        if (result != EM_ZUNP_NET_CALLBACK_OK && result != EM_ZUNP_NET_CALLBACK_ONE_OK) {
            KBL_LOG(4, "Send File error: ret = %d, FileName = %s ", result, path.c_str());
            m_sendFailed = true;
        }
        ++m_doneCount;
        AfterFile();
    }
    return 0;
}

void COptCommon::AfterFile() {
    AX_Sleep(5);
}

int COptCommon::SendConfigFile(int id) {
    const Paths all = paths();
    if (!all.server.contains(id)) return -1;
    m_sender.SetFiles(ZUNP_SIDE_REQUEST, {{0, all.server.at(id)}}, {{0, all.local.at(id)}});
    m_doneCount = 1;
    return sendNext() == EM_ZUNP_NET_CALLBACK_OK ? 0 : -1;
}

int COptCommon::StartServer() {
    return runOnServer(kStartScript, kInBackground);
}
int COptCommon::StopServer() {
    return runOnServer(kStopScript, kInBackground);
}
int COptCommon::RestartServer() {
    StopServer();
    return StartServer();
}

int COptCommon::IsCmsInstalled() {
    return zunp_client::CDataCenter::Instance()->GetServerConfig()->IsCmsInstalled();
}

void COptCommon::DeleteLocalFiles() {
    std::error_code ignored;
    for (const auto& [id, path] : paths().local)
        std::filesystem::remove(windows::localPath(path), ignored);
}

}  // namespace opt_net
