#include "cfgclient/backend/zunp/ZunpCallBackRecvFile.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "cfgclient/backend/zunp/OptCallBackBase.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"
#include "platform/kbl/Log.h"
#include "platform/windows/FileReplacement.h"
#include "platform/windows/Paths.h"

namespace opt_net {
namespace {

void createParentFolder(std::string_view path) {
    size_t end = windows::lastSeparator(path);
    if (end != std::string_view::npos && end > 0) windows::createFolders(path.substr(0, end));
}

}  // namespace

// How a message carries a file behind its fixed part.
struct CZunpCallBackRecvFile::FileMessage {
    uint32_t command;
    uint32_t kind;
    size_t fixedSize;
    size_t sizeOffset;

    // Else the batch does.
    bool namesTarget() const { return kind == ZUNP_KIND_REQUEST; }
};

// One running transfer.
class CZunpCallBackRecvFile::FileInfo {
  public:
    FileInfo(std::string name, uint64_t size) : m_name(std::move(name)), m_size(size) {
        createParentFolder(m_name);
        m_file = std::make_unique<windows::FileReplacement>(m_name);
    }

    const std::string& name() const { return m_name; }
    uint64_t size() const { return m_size; }
    uint64_t written() const { return m_written; }
    bool store() { return m_file->commit(); }
    const std::error_code& error() const { return m_file->error(); }

    // Bytes that can't be written count too, so that the transfer stays in step.
    void add(std::string_view bytes) {
        bytes = bytes.substr(0, m_size - m_written);
        m_file->write(bytes);
        m_written += bytes.size();
    }

  private:
    std::string m_name;
    uint64_t m_size;  // as announced
    uint64_t m_written = 0;
    std::unique_ptr<windows::FileReplacement> m_file;
};

CZunpCallBackRecvFile::CZunpCallBackRecvFile() = default;
CZunpCallBackRecvFile::~CZunpCallBackRecvFile() = default;

int CZunpCallBackRecvFile::SetFiles(int side, const Names& remote, const Names& local) {
    kbl::DMutexGuard lock(m_lock);
    m_transfers.clear();
    return CZunpCallBackFile::SetFiles(side, remote, local);
}

int CZunpCallBackRecvFile::OnMessage(kbl::DSocketId socket, int command, const char* data, int size,
                                     std::string& name, uint32_t* flags) {
    kbl::DMutexGuard lock(m_lock);
    return m_side == ZUNP_SIDE_REQUEST ? RecvRequestFile(socket, command, data, size, name, flags)
                                       : RecvResponseFile(socket, command, data, size, name, flags);
}

int CZunpCallBackRecvFile::RecvRequestFile(kbl::DSocketId socket, int, const char* data, int size,
                                           std::string& name, uint32_t* flags) {
    static const FileMessage push{ZUNP_CMD_SEND_FILE, ZUNP_KIND_REQUEST,
                                  size_t(RequestLength(ZUNP_CMD_SEND_FILE)), kPushSizeOffset};
    return receive(push, socket, {data, static_cast<size_t>(size)}, name, flags);
}

int CZunpCallBackRecvFile::RecvResponseFile(kbl::DSocketId socket, int, const char* data, int size,
                                            std::string& name, uint32_t* flags) {
    static const FileMessage answer{ZUNP_CMD_GET_FILE, ZUNP_KIND_REPLY,
                                    size_t(ReplyLength(ZUNP_CMD_GET_FILE)), kReplySizeOffset};
    return receive(answer, socket, {data, static_cast<size_t>(size)}, name, flags);
}

int CZunpCallBackRecvFile::begin(const FileMessage& kind, kbl::DSocketId socket,
                                 std::string_view record) {
    m_transfers.erase(socket);  // one that broke off
    ZunpMsgHeader header{};
    memcpy(&header, record.data(), std::min(record.size(), sizeof header));
    if (header.command != kind.command || header.kind != kind.kind)
        return EM_ZUNP_NET_CALLBACK_RUNNING;
    // An answer uses up its name also when it brings no file, so that the next ones get theirs.
    std::string name = kind.namesTarget() ? "" : GetLocalFileName(-1);
    if (record.size() < kind.fixedSize) return EM_ZUNP_NET_CALLBACK_NO_FILE;

    uint64_t fileSize;
    memcpy(&fileSize, record.data() + kind.sizeOffset, sizeof fileSize);
    if (kind.namesTarget()) name = fieldText(record.data() + kBodyOffset, kPathWidth);
    if (name.empty() || header.total - kind.fixedSize != fileSize)
        return EM_ZUNP_NET_CALLBACK_NO_FILE;
    KBL_LOG(4, "%s file=%s index=%d\n", kind.namesTarget() ? "RecvRequestFile" : "RecvResponseFile",
            name.c_str(), m_index);
    m_transfers[socket] = std::make_unique<FileInfo>(std::move(name), fileSize);
    return 0;
}

int CZunpCallBackRecvFile::receive(const FileMessage& kind, kbl::DSocketId socket,
                                   std::string_view bytes, std::string& name, uint32_t* flags) {
    kbl::DMutexGuard lock(m_lock);
    const bool isRecord = *flags == 0;
    *flags = ZUNP_CONSUME_ALL;
    if (isRecord) {
        if (int refused = begin(kind, socket, bytes)) return refused;
        bytes.remove_prefix(kind.fixedSize);
        *flags |= ZUNP_CONSUME_FIXED;
    }
    auto running = m_transfers.find(socket);
    if (running == m_transfers.end()) return EM_ZUNP_NET_CALLBACK_RUNNING;  // bytes of no use

    FileInfo& file = *running->second;
    name = file.name();
    file.add(bytes);
    if (file.written() < file.size()) return EM_ZUNP_NET_CALLBACK_RUNNING;

    const bool stored = file.store();
    if (!stored) KBL_LOG(1, "%s can't be stored: %s", name.c_str(), file.error().message().c_str());
    m_transfers.erase(running);
    *flags = 0;
    if (!stored) return EM_ZUNP_NET_CALLBACK_NO_FILE;
    const size_t batchSize = kind.namesTarget() ? m_remote.size() : m_local.size();
    if (static_cast<size_t>(m_index) >= batchSize) {
        KBL_LOG(4, "接收完 %s", "EM_ZUNP_NET_CALLBACK_OK");
        return EM_ZUNP_NET_CALLBACK_OK;
    }
    KBL_LOG(4, "接收单个 %d, before %s", m_index, "EM_ZUNP_NET_CALLBACK_ONE_OK");
    return EM_ZUNP_NET_CALLBACK_ONE_OK;
}

}  // namespace opt_net
