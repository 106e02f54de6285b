#include "storage/client/filesystem/ObjectBucketCache.h"

#include <cstdlib>
#include <iterator>

namespace Norvale::ZELK {

void CObjectBucketCache::addBucket(const std::string& name, const CObjectBucket& bucket) {
    std::lock_guard lock(m_mutex);
    if (m_buckets.size() >= kCapacity)
        m_buckets.erase(std::next(m_buckets.begin(), rand() % static_cast<int>(m_buckets.size())));
    m_buckets.emplace(name, bucket);
}

void CObjectBucketCache::addOrUpdateBucket(const std::string& name, const CObjectBucket& bucket) {
    std::lock_guard lock(m_mutex);
    m_buckets.insert_or_assign(name, bucket);
}

CObjectBucket CObjectBucketCache::getBucket(const std::string& name) const {
    std::lock_guard lock(m_mutex);
    auto found = m_buckets.find(name);
    return found != m_buckets.end() ? found->second : CObjectBucket();
}

void CObjectBucketCache::delBucket(const std::string& name) {
    std::lock_guard lock(m_mutex);
    m_buckets.erase(name);
}

}  // namespace Norvale::ZELK
