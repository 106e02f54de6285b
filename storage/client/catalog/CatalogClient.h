#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "storage/client/include/ZelkTypes.h"
#include "storage/client/session/ServerSession.h"

namespace Norvale::ZELK {

// A file as the catalog knows it.
struct FileInfoCatalog {
    std::string bucketName;
    std::string dirName;   // in a directory listing: what stands before fileName
    std::string fileName;  // inside the bucket, or the directory listed
    uint64_t bucketId = 0;
    uint64_t fileId = 0;  // its object collection; of a small file the container
    uint64_t offset = 0;  // in that collection
    uint64_t fileLength = 0;
    uint32_t createTime = 0;
    uint32_t modifyTime = 0;
    bool isBigFile = false;
    bool fileClosed = false;
};

// The metadata server that belongs to a catalog, and what a login there needs. The token is a
// secret.
struct MDSConfig {
    std::string mdsAddress;
    uint32_t mdsPort = 0;
    uint32_t userId = 0;
    std::string accessMdsToken;
};

// The client of the catalog service, which keeps the names of buckets and files. Everyone who
// uses it shares it; after close() every operation fails.
//
// Operations wait for the answer, may run on many threads, and set the last error when they return
// false. Results are written on success only.
class CCatalogClient final : public ServerSession {
  public:
    static std::shared_ptr<CCatalogClient> create();
    ~CCatalogClient() override { end(); }

    // Once. Connects and logs in; may be called again when the connection failed.
    bool initialize(const Config& config, uint32_t timeoutMs, MDSConfig& mdsConfig);

    bool createBucket(const char* name, uint64_t bucketId);
    bool removeBucket(const char* name);
    bool getBucket(const char* name, uint64_t& bucketId);
    bool getPrivilege(const char* name, AccessPrivilege& privilege);
    bool setPrivilege(const char* name, AccessPrivilege privilege);
    bool getCapacity(const char* name, uint64_t& capacity, uint64_t& used);
    bool setCapacity(const char* name, uint64_t capacity);
    bool listBucket(uint32_t pageIndex, uint32_t pageSize, std::vector<std::string>& names);

    // Begin, end and prefix are full names: bucket, "/", name.
    bool listBucketFile(const char* bucketName, uint64_t bucketId, const char* beginName,
                        const char* endName, uint32_t pageSize,
                        std::vector<FileInfoCatalog>& files);
    bool listBucketFile(const char* bucketName, uint64_t bucketId, const char* beginName,
                        const char* endName, uint32_t pageSize, std::vector<std::string>& names);
    bool listDirFile(const char* bucketName, uint64_t bucketId, const char* prefix,
                     const char* delimiter, const char* beginName, uint32_t pageSize,
                     std::vector<FileInfoCatalog>& files);

    bool createBigFile(const char* bucketName, const char* fileName, uint64_t bucketId,
                       uint64_t fileId);
    bool createSmallFile(const char* bucketName, const char* fileName, uint64_t bucketId,
                         uint64_t containerId, uint64_t offset);
    bool openFile(const char* bucketName, const char* fileName, FileInfoCatalog& file);
    bool getFileInfo(const char* bucketName, const char* fileName, FileInfoCatalog& file);
    bool rename(const char* bucketName, const char* oldFileName, const char* newFileName);
    bool removeFile(const char* bucketName, const char* fileName);
    // One that could not be delivered is sent again later, though it returns false.
    bool closeFile(const char* bucketName, const char* fileName, uint64_t bucketId, uint64_t fileId,
                   uint64_t fileLength, bool isBigFile);
    bool updateAndCloseBigFile(const char* bucketName, const char* fileName, uint64_t bucketId,
                               uint64_t fileId, uint64_t fileLength, bool flag,
                               uint32_t modifyTime);

  private:
    CCatalogClient();

    bool isMissing(const char* bucketName, const char* fileName);
    bool createFile(const char* bucketName, const char* fileName, uint64_t bucketId,
                    uint64_t fileId, uint64_t offset, bool isBigFile);
    PacketPtr holdClosing(const char* bucketName, const char* fileName);
    bool settleName(const PacketPtr& closing, bool isChanged);
    void forgetClosing(const PacketPtr& closing);

    PacketPtr makeLoginRequest(int step) override;
    int onLoginAnswer(int step, const PacketPtr& response) override;
    PacketPtr makeHeartbeat() override;
    bool isHeartbeatAnswer(const CPacketBase& response) const override;
    void onLateAnswer(const PacketPtr& request, const PacketPtr& response) override;
    Resending whenToResend(const PacketPtr& request) const override;

    // Of files, not answered yet, by bucket and name. Guarded by m_retryMutex.
    std::map<std::string, PacketPtr> m_closings;

    // Written before the connection starts, then used by the login only.
    std::string m_username;
    std::string m_password;
    std::string m_passwordEncry;  // the proof that the second step sends
    MDSConfig m_mdsConfig;
};

}  // namespace Norvale::ZELK
