#include "cfgclient/backend/operations/OptCommon.h"

#include <algorithm>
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
    m_finished = m_receiving = m_receiveFailed = false;
    CZunpNetClient::Instance()->Bind(ZUNP_CMD_GET_FILE, this);
    const FileDownload::Event event = m_download.Start(server, local);
    handle(event);
    return event == FileDownload::kFailed ? -1 : 0;
}

int COptCommon::OnMessageCallBack(kbl::DSocketId, int, const char* data, int size,
                                  uint32_t* flags) {
    handle(m_download.OnMessage(data, size, flags));
    return 0;
}

void COptCommon::handle(FileDownload::Event event) {
    if (event == FileDownload::kFileDone) m_receiving = true;
    if (event == FileDownload::kFailed) m_receiveFailed = true;
    if (event != FileDownload::kAllDone) return;
    const Paths all = paths();
    if (m_download.FileCount() == static_cast<int>(all.server.size())) {
        kbl::DMutexGuard lock(m_lock);
        m_missing = m_download.Missing();
    }
    loadDocuments(all.local);
    m_finished = true;
}

int COptCommon::GetState() {
    handle(m_download.GoOn());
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

    Names server, local;
    const Paths all = paths();
    for (const auto& [id, path] : all.local) {
        if (!isToBeSent(id, path)) continue;
        const int place = static_cast<int>(local.size());
        server[place] = all.server.at(id);
        local[place] = path;
    }
    m_sender.SetFiles(ZUNP_SIDE_REQUEST, server, local);
    m_doneCount = GetFileCount() - static_cast<int>(local.size());
    for (const auto& [place, path] : local) {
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

bool COptCommon::isToBeSent(int id, const std::string& localPath) {
    kbl::DMutexGuard lock(m_lock);
    std::error_code error;
    return !m_missing.contains(id) ||
           std::filesystem::file_size(windows::localPath(localPath), error) != 0;
}

bool COptCommon::HasModuleOf(const std::string& serverPath) {
    auto folder = [](const std::string& path) {
        return path.substr(0, windows::lastSeparator(path));
    };
    kbl::DMutexGuard lock(m_lock);
    return std::ranges::any_of(m_paths.server, [&](const auto& file) {
        return folder(file.second) == folder(serverPath) && !m_missing.contains(file.first);
    });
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
