#pragma once

#include <atomic>
#include <map>
#include <set>
#include <string>

#include "cfgclient/backend/operations/FileDownload.h"
#include "cfgclient/backend/zunp/OptCallBackBase.h"
#include "cfgclient/backend/zunp/ZunpSendFile.h"
#include "platform/kbl/Mutex.h"

namespace opt_net {

// Fetches and sends the platform's configuration files, and starts and stops its programs.
// It is bound to the download command while it fetches; its state may be asked from any thread.
class COptCommon : public COptCallBackBase {
  public:
    enum State { kFailed = -1, kRunning = 0, kFinished = 1, kFileArrived = 2 };

    COptCommon();

    // Works out the paths of all files again, for the program's present folder.
    virtual int BuildFileCatalogue();

    // Asks for every file; they arrive later, and then all documents are loaded: see GetState.
    virtual int GetAllConfig();
    // Saves the two lists of programs and sends every file, but for those that the server lacks
    // and nobody has filled. 0; see IsSendFailed.
    virtual int SetAllConfig();
    // The same for one file: 0, or -1.
    virtual int GetConfigFile(int id);
    virtual int SendConfigFile(int id);

    virtual int GetFileCount();
    // Files that the last upload has done, well or not.
    virtual int GetDoneCount() { return m_doneCount; }

    // To be asked often while a download runs, as that also deals with answers that don't come. A
    // finished one is answered by unbinding this object from the download command.
    virtual int GetState();
    // The ids of the files that have come since the last call.
    std::vector<int> TakeArrived() { return m_download.TakeArrived(); }
    FileDownload::Failure DownloadFailure() { return m_download.LastFailure(); }
    void ClearFinished() { m_finished = false; }
    void ClearReceiving() { m_receiving = false; }
    void ClearReceiveFailed() { m_receiveFailed = false; }
    bool IsSendFailed() const { return m_sendFailed; }

    virtual int StartServer();
    virtual int StopServer();
    virtual int RestartServer();

    // As the list of installed servers tells: 0 installed, -1 not.
    virtual int IsCmsInstalled();

    // Whether the last download brought a file from the folder that this one has on the server.
    bool HasModuleOf(const std::string& serverPath);

    void DeleteLocalFiles();

    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override;

  protected:
    // Runs after each file of an upload, when nothing else is on its way: what had to wait
    // for the file can be sent here.
    virtual void AfterFile();

  private:
    using Names = CZunpCallBackFile::Names;

    struct Paths {
        Names server, local;  // by file id
    };
    Paths paths();
    int download(const Names& server, const Names& local);
    void handle(FileDownload::Event event);
    bool isToBeSent(int id, const std::string& localPath);
    int sendNext();

    kbl::DMutex m_lock;  // guards the paths and what the server lacks
    Paths m_paths;
    std::set<int> m_missing;

    FileDownload m_download;
    CZunpSendFile m_sender;

    std::atomic<int> m_doneCount{0};
    std::atomic<bool> m_finished{false};
    std::atomic<bool> m_receiving{false};  // a file has arrived since the last look
    std::atomic<bool> m_receiveFailed{false};
    std::atomic<bool> m_sendFailed{false};
};

}  // namespace opt_net
