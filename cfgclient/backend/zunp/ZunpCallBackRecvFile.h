#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <system_error>
#include <vector>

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

    // While it holds them, complete files are kept aside; StoreHeld puts them in their places, a
    // new batch drops them.
    void Hold(bool hold);
    bool StoreHeld();

    // The file that could not be stored last, and why.
    struct Failure {
        std::string file;
        std::error_code reason;
    };
    Failure LastFailure();

  private:
    struct FileMessage;
    class FileInfo;

    int receive(const FileMessage& kind, kbl::DSocketId socket, std::string_view bytes,
                std::string& name, uint32_t* flags);
    // 0, or what to return for a message that brings no file.
    int begin(const FileMessage& kind, kbl::DSocketId socket, std::string_view record);

    bool store(FileInfo& file);

    std::map<kbl::DSocketId, std::unique_ptr<FileInfo>> m_transfers;
    std::vector<std::unique_ptr<FileInfo>> m_held;
    bool m_holding = false;
    Failure m_failure;
};

}  // namespace opt_net
