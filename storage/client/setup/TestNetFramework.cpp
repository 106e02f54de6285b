#include "storage/client/setup/TestNetFramework.h"

#include "platform/infra/Time.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

using Infra::CTime;

namespace {

constexpr unsigned long kPeriod = 1000000;  // microseconds

}  // namespace

CTestNetFramework::CTestNetFramework()
    : m_lastTick(CTime::getCurrentMicroSecond()), m_timerId(SetTimer(kPeriod)) {}

CTestNetFramework::~CTestNetFramework() {
    DestroyTimer(m_timerId);
    if (!Close()) return;  // the reactor has ended
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_isClosed; });
}

long CTestNetFramework::handle_timeout(long timerId) {
    std::lock_guard lock(m_mutex);
    const unsigned long now = CTime::getCurrentMicroSecond(), elapsed = now - m_lastTick;
    if (elapsed > 2 * kPeriod)
        zelkLogError("NetFramework Thread is all blocked id(%ld)cost %lu us\n", timerId, elapsed);
    else
        zelkLogDebug("NetFramework timer ok id(%ld)cost %lu us\n", timerId, elapsed);
    m_lastTick = now;
    return 0;
}

int CTestNetFramework::handle_close(CNetHandler*) {
    std::lock_guard lock(m_mutex);
    m_isClosed = true;
    m_changed.notify_all();
    return 0;
}

}  // namespace Norvale::ZELK
