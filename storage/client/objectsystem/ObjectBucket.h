#pragma once

#include <memory>

#include "storage/client/metadata/MdsClient.h"
#include "storage/client/objectsystem/ObjectCollection.h"

namespace Norvale::ZELK {

// What an object system gives its collections. Set when a bucket is fetched.
struct CollectionOptions {
    uint32_t cacheSize = 0;  // bytes; 0: five strips
    uint32_t concurrentLimit = 1;
    uint32_t timeoutMs = 10000;
};

// A numbered bucket of object collections; a small value. Operations of an empty one fail with
// kErrorBucketInvalid.
class CObjectBucket {
  public:
    CObjectBucket() = default;
    CObjectBucket(uint64_t id, std::shared_ptr<CMDSClient> client,
                  std::shared_ptr<CSDKMetrics> metrics, CollectionOptions options)
        : m_id(id),
          m_client(std::move(client)),
          m_metrics(std::move(metrics)),
          m_options(options) {}

    bool isValid() const { return m_client && m_id != 0; }
    uint64_t getId() const { return isUsable() ? m_id : 0; }

    // For writing; empty with the last error when that fails.
    CObjectCollection create(uint16_t dataNum, uint16_t parityNum, ObjectCollectType type);
    // For reading.
    CObjectCollection open(uint64_t collectionId, ObjectCollectionMode mode);
    bool remove(uint64_t collectionId);
    bool getCapacity(uint64_t& capacity, uint64_t& used);
    bool setCapacity(uint64_t capacity);

  private:
    bool isUsable() const;
    bool findECType(uint16_t dataNum, uint16_t parityNum, int16_t& ecType);
    CObjColBase::Setup setup(const ObjectCollectionInfo& info) const;

    uint64_t m_id = 0;
    std::shared_ptr<CMDSClient> m_client;
    std::shared_ptr<CSDKMetrics> m_metrics;
    CollectionOptions m_options;
};

}  // namespace Norvale::ZELK
