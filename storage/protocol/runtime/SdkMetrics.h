#pragma once

#include <cstdint>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "platform/infra/Semaphore.h"
#include "storage/protocol/runtime/ObjectCollectionInfo.h"
#include "storage/protocol/wire/BlockRecords.h"

namespace Norvale::ZELK {

// What an object system has in use: it closes only when nothing is open, and then waits until
// every object that refers to these metrics has let go. All operations are thread-safe.
class CSDKMetrics {
  public:
    CSDKMetrics() = default;
    ~CSDKMetrics();  // everything has been deleted and released again
    CSDKMetrics(const CSDKMetrics&) = delete;
    CSDKMetrics& operator=(const CSDKMetrics&) = delete;

    // Returns the key with which the collection is deleted.
    uint64_t addObjectCollection(const ObjectCollectionInfo& file);
    void delObjectCollection(uint32_t mode, uint64_t key);
    int size(uint32_t mode) const;

    void addBucket(const std::string& name);
    void delBucket(const std::string& name);

    bool isEmpty() const;  // no collection and no bucket

    // Data nodes that have failed in the last 5 seconds, in the order in which they were added.
    void addErrorDN(const DataNodeId& node);
    void getErrorDN(std::vector<DataNodeId>& out) const;

    void addObjRef();
    void releseObj();
    void releaseMetrics();  // waits until every object reference is released

  private:
    using Collections = std::map<uint64_t, ObjectCollectionInfo>;
    struct ErrorDN {
        unsigned countdown;  // timer passes that are left
        DataNodeId node;
    };

    void time_slot_proc(long id);

    mutable std::mutex m_mutex;  // guards what follows
    Collections m_write_file_map;
    Collections m_read_file_map;
    std::set<std::string> m_buckets;
    std::list<ErrorDN> m_errorNodes;
    unsigned m_total = 0;  // of both maps
    uint64_t m_nextKey = 0;
    long m_timer_id = 0;
    uint64_t m_object_cnt = 0;
    std::unique_ptr<Infra::CSemaphore> m_sem;  // exists while releaseMetrics waits
};

}  // namespace Norvale::ZELK
