#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "cfgclient/backend/zunp/ZunpCallBackFile.h"
#include "platform/kbl/NetEngine.h"

namespace opt_net {

// Stores the files that arrive, piece by piece as the session hands them over. A local file
// is replaced when all of the new one is there; until then it stays as it was.
class CZunpCallBackRecvFile : public CZunpCallBackFile {
  public:
    CZunpCallBackRecvFile();
    ~CZunpCallBackRecvFile() override;

    int SetFiles(int side, const Names& remote, const Names& local) override;

    // Data, size and flags are those of a command handler. Gives the name of the file
    // concerned and returns a ZunpTransferResult; a file that can't be stored is
    // EM_ZUNP_NET_CALLBACK_NO_FILE once its last byte has arrived. Messages that carry no
    // file, such as the peer's word for a file that we sent, are dropped.
    virtual int OnMessage(kbl::DSocketId socket, int command, const char* data, int size,
                          std::string& name, uint32_t* flags);
    // A file that the peer pushes, to where the peer says. For the answering side.
    virtual int RecvRequestFile(kbl::DSocketId socket, int command, const char* data, int size,
                                std::string& name, uint32_t* flags);
    // A file that answers our request, to the next local name of the batch.
    virtual int RecvResponseFile(kbl::DSocketId socket, int command, const char* data, int size,
                                 std::string& name, uint32_t* flags);

  private:
    struct FileMessage;
    class FileInfo;

    int receive(const FileMessage& kind, kbl::DSocketId socket, std::string_view bytes,
                std::string& name, uint32_t* flags);
    // 0, or what to return for a message that brings no file.
    int begin(const FileMessage& kind, kbl::DSocketId socket, std::string_view record);

    std::map<kbl::DSocketId, std::unique_ptr<FileInfo>> m_transfers;
};

}  // namespace opt_net
