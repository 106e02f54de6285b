#include "storage/base/net/IdPool.h"

namespace Norvale::NetFramework {

namespace {
constexpr size_t kKeptWaiting = 1024;
constexpr size_t kMaxReleased = 204800;  // further ones are never used again
}  // namespace

long CIdPool::GetId() {
    Infra::CGuard guard(m_lock);
    if (m_released.size() > kKeptWaiting) {
        long id = m_released.front();
        m_released.pop_front();
        return (id & ~0xffL) | ((id + 1) & 0xff);
    }
    return (m_serial-- * 256 + m_pool) * 256;
}

void CIdPool::ReleaseId(long id) {
    Infra::CGuard guard(m_lock);
    if (m_released.size() < kMaxReleased) m_released.push_back(id);
}

}  // namespace Norvale::NetFramework
