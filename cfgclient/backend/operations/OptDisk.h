#pragma once

#include <atomic>

#include "cfgclient/backend/zunp/OptCallBackBase.h"
#include "cfgclient/backend/zunp/ZunpCallBackRecvFile.h"

namespace opt_net {

// Lists and formats the server's disks: has the agent run the virtual-disk tool there and
// fetches the files that the tool writes. Bind it to the download command before each use.
class COptDisk : public COptCallBackBase {
  public:
    int RequestDiskList();
    int IsDiskListReady();  // 1, or -1 while the list has not arrived
    // Loads the fetched listing into the data centre's disk list: 0, or -1 while not ready.
    int LoadDiskList();

    // -1, and nothing is sent, for a name that could change the tool's command line.
    int FormatDisk(const char* name);
    int CreateDisk(const char* name);

    int RequestFormatProgress();
    int GetFormatProgress() { return m_formatProgress; }  // percent, as last fetched

    // Change the data centre's disk list only.
    int AddDisk(const char* name, bool isTxvd);
    int RemoveDisk(const char* name);

    int ParseProgressFile(const char* path);

    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override;

  private:
    int fetch(const char* serverPath, const char* localPath);

    std::atomic<int> m_formatProgress{0};
    CZunpCallBackRecvFile m_receiver;
    std::atomic<bool> m_listReady{false};
};

}  // namespace opt_net
