#include "storage/client/setup/GlobalEvent.h"

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "platform/infra/Singleton.h"
#include "storage/base/net/NetThread.h"
#include "storage/client/erasure/ErasureCode.h"
#include "storage/client/objects/Block.h"
#include "storage/client/pools/PieceMgr.h"
#include "storage/client/pools/StripNodeMgr.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/client/session/ServerSession.h"
#include "storage/client/setup/Backtrace.h"
#include "storage/messages/ResponseTable.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"
#include "storage/protocol/runtime/TimerWheel.h"

namespace Norvale::ZELK {

using NetFramework::CNetThread;

namespace {

constinit Infra::Singleton<CGlobalEvent> s_instance;

constexpr unsigned kPoolThreads = 4;

}  // namespace

CGlobalEvent* CGlobalEvent::instance() {
    return s_instance.instance([] { s_instance.existing()->end(); });
}

CGlobalEvent::CGlobalEvent() {
    CLog::instance()->init("./log", "SDK", 4, false, true, 10, 2, 4 << 20, false);
    if (isatty(STDOUT_FILENO)) fputs("\033[0m", stdout);  // colours that somebody left behind
    srand(static_cast<unsigned>(time(nullptr)));
    installBacktrace();
    registerResponses();
    CPieceMgr::instance();
    StripNodeMgr::instance();
    threadPoolCreated();
    CErasureCode::setup();
    readTimeCostSetting();
}

bool CGlobalEvent::threadPoolCreated() {
    if (isForkedChild()) return false;
    std::lock_guard lock(m_mutex);
    if (!m_isPoolCreated) {
        m_isPoolCreated = CNetThread::CreateThreadPool(kPoolThreads, false) == 0;
        if (!m_isPoolCreated) zelkLogWarn("failed to create thread pool!\n");
    }
    // Both are made here, whatever fails, so that they outlive end(): calls still have to time out.
    const bool clientTimerRuns = CTimer::instance()->start();
    const bool streamTimerRuns = CTimer::internalInstance()->start();
    return m_isPoolCreated && clientTimerRuns && streamTimerRuns;
}

// What the process has left open ends here, while the reactor can still bring the end of it.
void CGlobalEvent::end() {
    ServerSession::closeAll();
    CBlock::closeAll();
    if (m_isPoolCreated) CNetThread::DestroyThreadPool();
}

int CGlobalEvent::addZELKConnectedCnt() {
    std::lock_guard lock(m_mutex);
    if (m_connected >= kMaxConnected) return -1;
    ++m_connected;
    return 0;
}

void CGlobalEvent::subZELKConnectedCnt() {
    std::lock_guard lock(m_mutex);
    --m_connected;
}

}  // namespace Norvale::ZELK
