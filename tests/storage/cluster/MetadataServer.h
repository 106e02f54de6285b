#pragma once

#include <set>

#include "storage/protocol/wire/FileRecords.h"
#include "tests/storage/cluster/DataNode.h"

// Knows object buckets and collections, and spreads the objects of a collection over the data
// nodes: object ids from 1, each object at (id - 1) x object size.
class MetadataServer : public ClusterServer {
  public:
    struct Sizes {
        uint32_t piece = 16;
        uint32_t object = 64;
        uint32_t containerObject = 0;  // of small-file containers; 0: as others
    };
    struct Collection {
        uint64_t bucketId = 0;
        uint8_t fileType = 1;  // 1 a big file's own, 2 a container
        Norvale::ZELK::ErasureMapping layout;
        uint32_t objectSize = 0;
        bool isClosed = false;
        int64_t length = 0;
        std::vector<Norvale::ZELK::LocatedObject> objects;
    };

    // The one user has the id 7 and this token.
    static constexpr char kToken[] = "a token";

    MetadataServer(std::vector<std::unique_ptr<DataNode>>& nodes, Sizes sizes);
    ~MetadataServer() override { stop(); }

    // From now on a container that was closed before it was full is given to the next who wants
    // one, without what a failed write has left behind its end.
    void offerContainersAgain();
    std::map<uint64_t, Collection> collections() const;
    // For the layouts 1+0, 1+2, 2+1, 4+2 and 8+3, as EC types 1 to 5.
    static std::vector<Norvale::ZELK::ErasureMapping> layouts();

  private:
    void login();
    void buckets();
    void collectionLife();
    void locations();
    uint64_t findContainer(uint64_t bucketId, int16_t rule) const;
    void cutBlocks(uint64_t id) const;
    template <class Request, class Response>
    void create(uint8_t fileType, uint32_t objectSize);
    Norvale::ZELK::LocatedObject place(uint64_t id, const Collection& collection, int64_t offset);

    std::vector<std::unique_ptr<DataNode>>& m_nodes;
    const Sizes m_sizes;
    std::map<uint64_t, uint64_t> m_buckets;  // id and capacity
    std::map<uint64_t, Collection> m_collections;
    bool m_offersContainersAgain = false;
    uint64_t m_lastId = 1000;
    size_t m_nextNode = 0;
};
