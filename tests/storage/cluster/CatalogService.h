#pragma once

#include "tests/storage/cluster/ClusterServer.h"

// Keeps the names of buckets and files, and sends those who log in on to the metadata server.
class CatalogService : public ClusterServer {
  public:
    struct File {
        uint64_t bucketId = 0;
        uint64_t fileId = 0;
        uint64_t offset = 0;
        int64_t length = 0;
        uint8_t type = 0;  // 0 big, 1 small
        bool isClosed = false;
        uint32_t createTime = 1700000000;
        uint32_t modifyTime = 1700000000;
    };
    struct Bucket {
        uint64_t id = 0;
        uint64_t capacity = 0;
        uint8_t privilege = 0;
        std::map<std::string, File> files;
    };

    // The one user is "admin" with the password "secret" and the id 7.
    explicit CatalogService(uint16_t mdsPort);
    ~CatalogService() override { stop(); }

    std::map<std::string, Bucket> buckets() const;
    void change(const std::function<void(std::map<std::string, Bucket>&)>& change);

  private:
    void login(uint16_t mdsPort);
    void bucketNames();
    void files();
    void listings();
    Bucket* bucketOf(const auto& request, auto& response);
    File* fileOf(const auto& request, auto& response);

    std::map<std::string, Bucket> m_buckets;
};
