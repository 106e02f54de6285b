#pragma once

#include "storage/base/net/Event.h"

namespace Norvale::NetFramework {

// The free event records of the process. Records come back here and are never freed while it
// runs, so that steady traffic allocates nothing.
class CReclaimPool {
  public:
    CReclaimPool() = default;
    ~CReclaimPool();
    CReclaimPool(const CReclaimPool&) = delete;
    CReclaimPool& operator=(const CReclaimPool&) = delete;

    SEvent* Pop();  // with whatever its last user left in it
    void Push(SEvent* event);

  private:
    SEvent* m_head = nullptr;
    Infra::CMutex m_lock;
};

}  // namespace Norvale::NetFramework
