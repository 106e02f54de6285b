#include "cfgclient/backend/zunp/ZunpSendFile.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

#include "platform/kbl/Log.h"
#include "platform/windows/Paths.h"

namespace opt_net {
namespace {

constexpr uint64_t kPieceSize = 32768;

}  // namespace

int CZunpSendFile::OnMessage(kbl::DSocketId socket, int command, CZunpNetClient* client,
                             int unused) {
    if (!client) return EM_ZUNP_NET_CALLBACK_NO_FILE;
    std::unique_lock lock(m_lock);
    const bool pushes = m_side == ZUNP_SIDE_REQUEST;
    lock.unlock();
    return pushes ? SendRequestFile(socket, command, client, unused)
                  : SendResponseFile(socket, command, client, unused);
}

int CZunpSendFile::SendRequestFile(kbl::DSocketId socket, int, CZunpNetClient* client, int) {
    std::string local, remote;
    {
        kbl::DMutexGuard lock(m_lock);
        local = GetLocalFileName(-1);
        if (!local.empty()) remote = GetRemoteFileName(m_index - 1);
        KBL_LOG(4, "SendRequestFile file=%s index=%d\n", remote.c_str(), m_index);
    }
    if (remote.empty()) return EM_ZUNP_NET_CALLBACK_NO_FILE;
    auto record = ZunpFixedPart::request(ZUNP_CMD_SEND_FILE);
    record.putText(kBodyOffset, kPathWidth, remote);
    int result = send(local, std::move(record), kPushSizeOffset, socket, *client);
    return result == 0 ? batchState(m_local) : result;
}

int CZunpSendFile::SendResponseFile(kbl::DSocketId socket, int, CZunpNetClient* client, int) {
    std::string local = GetLocalFileName(-1);
    if (local.empty()) return EM_ZUNP_NET_CALLBACK_NO_FILE;
    KBL_LOG(4, "SendResponseFile file=%s index=%d\n", local.c_str(), m_index);
    auto record = ZunpFixedPart::reply(ZunpFixedPart::request(ZUNP_CMD_GET_FILE).header());
    record.putText(kBodyOffset, kStatusWidth, "ok");
    int result = send(local, std::move(record), kReplySizeOffset, socket, *client);
    return result == 0 ? batchState(m_remote) : result;
}

int CZunpSendFile::batchState(const Names& names) {
    kbl::DMutexGuard lock(m_lock);
    return static_cast<size_t>(m_index) < names.size() ? EM_ZUNP_NET_CALLBACK_ONE_OK
                                                       : EM_ZUNP_NET_CALLBACK_OK;
}

int CZunpSendFile::send(const std::string& path, ZunpFixedPart record, size_t sizeOffset,
                        kbl::DSocketId socket, CZunpNetClient& client) {
    std::error_code error;
    const std::string localPath = windows::localPath(path);
    uint64_t missing = std::filesystem::file_size(localPath, error);  // fails for a folder
    std::ifstream file(localPath, std::ios::binary);
    if (error || !file) return EM_ZUNP_NET_CALLBACK_NO_FILE;

    // The protocol has no empty files: one travels as a single blank.
    record.putFileSize(sizeOffset, std::max<uint64_t>(missing, 1));

    kbl::DMutexGuard message(client.MessageLock());
    if (record.header().kind == ZUNP_KIND_REQUEST)
        client.ExpectAnswer(fieldText(record.data() + kBodyOffset, kPathWidth));
    bool sent = client.Send(socket, record.data(), record.size()) == 0;
    if (missing == 0) sent = sent && client.Send(socket, " ", 1) == 0;
    std::vector<char> piece(std::min(missing, kPieceSize));
    while (sent && missing > 0) {
        const auto count = static_cast<std::streamsize>(std::min(missing, kPieceSize));
        sent = file.read(piece.data(), count) &&  // false when the file has become shorter
               client.Send(socket, piece.data(), static_cast<int>(count)) == 0;
        missing -= static_cast<uint64_t>(count);
    }
    if (sent) return 0;
    client.AbandonMessage();
    return EM_ZUNP_NET_CALLBACK_NO_SEND;
}

}  // namespace opt_net
