#include "cfgclient/backend/operations/OptDisk.h"

#include <algorithm>
#include <string>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/ServerRequests.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {
namespace {

constexpr char kTool[] = "*\\SS\\TXVDTools.exe";
constexpr char kServerList[] = "\\txvd_list_file";
constexpr char kLocalList[] = "txvd_list_file";
constexpr char kServerProgress[] = "/txvd_list_progress";
constexpr char kLocalProgress[] = "txvd_list_progress";

zunp_client::CDiskInfoList& disks() {
    return *zunp_client::CDataCenter::Instance()->GetDiskInfoList();
}

// The agent hands the arguments to a command interpreter.
bool isSafeName(std::string_view name) {
    auto harmful = [](unsigned char c) {
        return c <= ' ' || c == 0x7f ||
               std::string_view("\"'&|;<>^%$`()").find(c) != std::string::npos;
    };
    return !name.empty() && std::ranges::none_of(name, harmful);
}

int runTool(const std::string& name, const std::string& arguments) {
    if (!isSafeName(name) || arguments.size() >= kPathWidth) return -1;
    return runOnServer(kTool, arguments);
}

}  // namespace

int COptDisk::fetch(const char* serverPath, const char* localPath) {
    m_receiver.SetFiles(ZUNP_SIDE_RESPONSE, {{0, serverPath}}, {{0, localPath}});
    requestFile(serverPath);
    return 0;
}

int COptDisk::RequestDiskList() {
    m_listReady = false;
    runOnServer(kTool, std::string("list >") + kServerList);
    return fetch(kServerList, kLocalList);
}

int COptDisk::IsDiskListReady() {
    return m_listReady ? 1 : -1;
}

int COptDisk::LoadDiskList() {
    disks().Load(kLocalList);
    return m_listReady ? 0 : -1;
}

int COptDisk::FormatDisk(const char* name) {
    m_formatProgress = 0;
    const std::string disk = name;
    const char* mode = disks().IsTxvdDisk(name) ? "f" : "q";
    const int result = runTool(
        disk, "format " + disk + " " + disk + " 16 " + mode + " b > " + kServerProgress + " &");
    return result == 0 ? RequestFormatProgress() : result;
}

int COptDisk::CreateDisk(const char* name) {
    return runTool(name, std::string("createDisk ") + name + " 1");
}

int COptDisk::RequestFormatProgress() {
    return fetch(kServerProgress, kLocalProgress);
}

int COptDisk::AddDisk(const char* name, bool isTxvd) {
    zunp_client::CDiskInfo disk;
    disk.SetName(name);
    disk.SetState(isTxvd ? zunp_client::CDiskInfo::kTxvdState : 0);
    return disks().AddDisk(name, disk);
}

int COptDisk::RemoveDisk(const char* name) {
    return disks().RemoveDisk(name);
}

int COptDisk::ParseProgressFile(const char* path) {
    return zunp_client::ParseFormatProgress(path);
}

int COptDisk::OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                                uint32_t* flags) {
    if (command == ZUNP_CMD_EXEC) return 0;
    std::string name;
    const int result = m_receiver.OnMessage(socket, command, data, size, name, flags);
    if (result != EM_ZUNP_NET_CALLBACK_OK) return 0;
    if (name == kLocalList) {
        LoadDiskList();
        m_listReady = true;
    } else {
        m_formatProgress = ParseProgressFile(name.c_str());
    }
    return 0;
}

}  // namespace opt_net
