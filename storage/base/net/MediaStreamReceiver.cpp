#include "storage/base/net/MediaStreamReceiver.h"

#include "platform/infra/Assert.h"
#include "platform/infra/Time.h"
#include "storage/base/net/Log.h"
#include "storage/base/net/MediaRecvManager.h"

namespace Norvale::NetFramework {

constexpr int kMostFrames = 8;  // of one turn

void CMediaStreamReceiver::StartReceive(int64_t start, float rate) {
    INFRA_ASSERT(rate > 0);
    State before;
    {
        Infra::CGuard guard(m_mutex);
        before = m_state;
        if (before == created || before == stopped) m_state = running;
        m_startOffset = rate == 1 ? start : 0;
        m_rate = rate;
        m_firstStamp = kNoStamp;
    }
    if (before == created) {
        if (CMediaRecvManager::OpenRecver(this, m_mode)) return;  // and may be closed already
        Infra::CGuard guard(m_mutex);
        m_state = created;
    } else if (before != stopped) {
        NET_ERROR("%s : this receiver already started!", __func__);
        INFRA_ASSERT(0);
    }
}

void CMediaStreamReceiver::StopReceive() {
    {
        Infra::CGuard guard(m_mutex);
        if (m_state == running) {
            m_state = stopped;
            return;
        }
    }
    NET_ERROR("%s : Can't stop a receiver not in running state!", __func__);
}

void CMediaStreamReceiver::SetFrameRate(unsigned /*rate*/) {
    LOG_OBJECT(Infra::logLevelWarn, "NetFramework",
               "this interface SetFrameRate is discarded!!%s\n", __FILE_NAME__);
}

bool CMediaStreamReceiver::Close() {
    State before;
    {
        Infra::CGuard guard(m_mutex);
        before = m_state;
        m_state = closed;
    }
    if (before == created) closeNow();
    return true;
}

void CMediaStreamReceiver::closeNow() {
    if (m_exceptionReceiver != 0) Notify(m_exceptionReceiver, kClosed, 0);
    CNetHandler::Close();
}

bool CMediaStreamReceiver::isRunning() const {
    Infra::CGuard guard(m_mutex);
    return m_state == running;
}

bool CMediaStreamReceiver::isClosed() const {
    Infra::CGuard guard(m_mutex);
    return m_state == closed;
}

int64_t CMediaStreamReceiver::do_receive() {
    const int64_t result = m_mode == streamInput   ? handle_stream_input()
                           : m_mode == streamWrite ? handle_stream_write()
                                                   : receivePassively();
    if (result < 0 && m_exceptionReceiver != 0) {
        LOG_OBJECT(Infra::logLevelWarn, "NetFramework",
                   "MediaStreamReceiver do_receive socket exception!\n");
        Notify(m_exceptionReceiver, kFailed, 0);
    }
    return result;
}

int64_t CMediaStreamReceiver::receivePassively() {
    {
        Infra::CGuard guard(m_mutex);
        if (--m_countdown > 0) return 0;
    }
    for (int frames = 0; frames < kMostFrames; frames++) {
        const int64_t stamp = handle_passive_input();
        Infra::CGuard guard(m_mutex);
        if (stamp <= 0 || m_state != running) return stamp;

        const auto now = static_cast<int64_t>(Infra::CTime::getCurrentMicroSecond());
        const auto scaled = static_cast<int64_t>(static_cast<double>(stamp) / m_rate);
        if (m_firstStamp == kNoStamp) {
            m_firstStamp = scaled;
            m_baseTime = now;
        }
        const int64_t elapsed = now + m_startOffset - m_baseTime;
        const int64_t slot = CMediaRecvManager::timeSlot();
        m_countdown = (scaled - m_firstStamp - elapsed + slot) / slot;
        if (m_countdown > 0) return 0;
    }
    return 0;
}

}  // namespace Norvale::NetFramework
