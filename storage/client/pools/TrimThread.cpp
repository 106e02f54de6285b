#include "storage/client/pools/TrimThread.h"

namespace Norvale::ZELK {

constexpr unsigned kIntervalMs = 600'000;

void CTrimThread::stop() {
    m_stop.post();
    destroyThread();
}

void CTrimThread::threadProc() {
    while (m_stop.pend(kIntervalMs) < 0) m_trim();
}

}  // namespace Norvale::ZELK
