#pragma once

#include <map>
#include <mutex>
#include <string>

#include "storage/client/objectsystem/ObjectBucket.h"

namespace Norvale::ZELK {

// The object buckets behind the buckets used last, by name. Thread-safe.
class CObjectBucketCache {
  public:
    static constexpr size_t kCapacity = 100;

    void addBucket(const std::string& name, const CObjectBucket& bucket);  // unless it is there
    void addOrUpdateBucket(const std::string& name, const CObjectBucket& bucket);
    CObjectBucket getBucket(const std::string& name) const;  // empty when it isn't there
    void delBucket(const std::string& name);

  private:
    mutable std::mutex m_mutex;
    std::map<std::string, CObjectBucket> m_buckets;
};

}  // namespace Norvale::ZELK
