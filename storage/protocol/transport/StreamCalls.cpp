#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "platform/infra/Thread.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/transport/StreamCore.h"

namespace Norvale::ZELK {

namespace {

// How many packets wait while the connection takes none.
constexpr size_t kMaxWaiting = 50;
constexpr long kMaxWaitingNotifies = 30;

constexpr uint32_t kOfferAgainMs = 50;

}  // namespace

int CStreamCore::send(const Packet& packet) {
    if (!packet) {
        zelkLogWarn("#%d,CStream::send %d error, pkt = null\n", 0, __LINE__);
        return -1;
    }
    return sendNode({packet, {}}, false);
}

int CStreamCore::call(const Packet& packet, const ResponseProc& responseProc, uint32_t timeoutMs,
                      bool isMore) {
    if (!packet || responseProc.empty()) {
        zelkLogWarn("#%d,CStream::call %d error, pkt = null or proc is empty\n", 0, __LINE__);
        return -1;
    }
    uint32_t slots = timeoutMs == 0 ? kNoTimeout : std::max(timeoutMs / kSlotMs, 1u);
    return sendNode({packet, responseProc, slots, slots}, isMore);
}

int CStreamCore::sendNode(CallPktNode node, bool isMore) {
    Lock lock(m_mutex);
    if (m_user_closed) return -1;
    if (node.totalSlots != kNoTimeout) attachTimer();
    if (!putPkt(std::move(node))) return 0;
    int result = sendPkt(isMore);
    if (result < 0) m_send_list.pop_back();  // the lock was held: it is this very packet
    return result;
}

void CStreamCore::flush() {
    Lock lock(m_mutex);
    if (m_conn) m_conn->flush();
}

bool CStreamCore::putPkt(CallPktNode&& node) {
    auto isNotify = [](const CallPktNode& each) { return each.packet->getPktType() == kNotify; };
    if (m_send_list.size() >= kMaxWaiting ||
        (isNotify(node) &&
         std::count_if(m_send_list.begin(), m_send_list.end(), isNotify) >= kMaxWaitingNotifies)) {
        zelkLogInfo("CStreamCore::putPkt %d, the buffer is full, can not send any pkt now!\n",
                    __LINE__);
        return false;
    }
    m_send_list.push_back(std::move(node));
    return true;
}

// Whether packets may wait for the link, when it does not run.
bool CStreamCore::linkIsAhead() const {
    if (m_reconnect_count != 0) return true;
    // The last attempt, whose login is still to come.
    return hasLogin() && (m_state == StreamStateInit || m_state == StreamStateConnecting ||
                          m_state == StreamStateConnected || m_state == StreamStateSessionInit);
}

// Hands the waiting packets to the connection, as many as it takes.
int CStreamCore::sendPkt(bool isMore) {
    if (m_state != (hasLogin() ? StreamStateSessionRunning : StreamStateConnected)) {
        if (linkIsAhead()) {
            zelkLogDebug("CStreamCore::sendPkt %d, the session is not running, pkt cached!\n",
                         __LINE__);
            return 1;
        }
        zelkLogWarn("#%d,CStreamCore::sendPkt %d error, state is not connected!\n", 0, __LINE__);
        return -1;
    }
    while (!m_send_list.empty()) {
        CallPktNode& node = m_send_list.front();
        int result = m_conn->send(node.packet, isMore || m_send_list.size() > 1);
        if (result == 0) return 1;                               // the rest follows on ConnWritable
        if (result < 0) return m_reconnect_count != 0 ? 1 : -1;  // ConnDisconnected follows
        if (!node.responseProc.empty()) {
            uint32_t sequence = node.packet->getSequence();
            m_call_map.insert_or_assign(sequence, std::move(node));
        }
        m_send_list.pop_front();
    }
    return 1;
}

// After a new login: what was sent before the link broke goes out again, first.
void CStreamCore::retry() {
    for (auto each = m_call_map.begin(); each != m_call_map.end();) {
        CallPktNode& node = each->second;
        if (node.packet->isRepeatable()) {
            m_send_list.push_front(std::move(node));
            each = m_call_map.erase(each);
        } else {
            node.totalSlots = node.remainingSlots = 1;  // it ends with the next slot
            ++each;
        }
    }
    sendPkt();
}

void CStreamCore::handlePktArrive(Lock& lock, const Packet& packet) {
    if (packet->getPktType() == kResponse) {
        auto call = m_call_map.extract(packet->getSequence());
        lock.unlock();
        if (call) call.mapped().responseProc(call.mapped().packet, packet);
        return;
    }
    NotifyProc notifyProc;
    if (packet->getPktType() == kNotify) {
        auto found = m_notify_map.find(static_cast<int16_t>(packet->getPktCmd()));
        if (found != m_notify_map.end()) notifyProc = found->second;
    }
    StateProc stateProc = m_state_proc;
    lock.unlock();
    if (!notifyProc.empty()) {
        notifyProc(packet);
        return;
    }
    if (packet->getPktType() == kNotify)
        zelkLogInfo(
            "++++++CStreamCore::handlePktArrive %d, a notify pkt arrived, but there is no "
            "handle!\n",
            __LINE__);
    else
        zelkLogInfo("++++++CStreamCore::handlePktArrive %d, a request pkt arrived!\n", __LINE__);
    if (!stateProc.empty()) stateProc(StreamPacket, packet);
}

// One slot has passed.
void CStreamCore::expireCalls(Lock& lock) {
    std::vector<CallPktNode> expired;
    auto expires = [&](CallPktNode& node) {
        if (node.totalSlots == kNoTimeout || --node.remainingSlots > 0) return false;
        expired.push_back(std::move(node));
        return true;
    };
    for (auto i = m_send_list.begin(); i != m_send_list.end();)
        i = expires(*i) ? m_send_list.erase(i) : std::next(i);
    for (auto i = m_call_map.begin(); i != m_call_map.end();)
        i = expires(i->second) ? m_call_map.erase(i) : std::next(i);
    char remoteIp[64] = "";
    m_remote_addr.GetIpStr(remoteIp, sizeof remoteIp);
    lock.unlock();
    for (CallPktNode& node : expired) {
        zelkLogWarn(
            "#%d,CStream::expireCalls %d call timeout,type:%d,cmd:%d, remote ip:%s, seq:%u, "
            "timeout:%d slots!\n",
            0, __LINE__, node.packet->getPktType(), node.packet->getPktCmd(), remoteIp,
            node.packet->getSequence(), static_cast<int>(node.totalSlots));
        node.packet->printPacket();
        node.responseProc(node.packet, nullptr);
    }
}

int CStreamCore::call(const Packet& packet, Packet* response, uint32_t timeoutMs) {
    if (!packet || !response) return -1;
    *response = nullptr;  // what is left of an earlier call is no answer
    auto self = shared_from_this();
    uint32_t sequence = packet->getSequence();
    Infra::CSemaphore done;
    {
        Lock lock(m_block_mutex);
        m_block_call_map[sequence] = {&done, response};
    }
    ResponseProc responseProc(&CStreamCore::blockCallProc, this);
    int result;
    while ((result = call(packet, responseProc, timeoutMs, false)) == 0 &&
           timeoutMs > kOfferAgainMs) {
        Infra::CThread::sleep(kOfferAgainMs);
        timeoutMs -= kOfferAgainMs;
    }
    if (result > 0) done.pend(timeoutMs);
    {
        Lock lock(m_block_mutex);
        m_block_call_map.erase(sequence);
    }
    return *response ? 0 : -1;
}

// The response of a synchronous call; nobody may wait for it any more.
void CStreamCore::blockCallProc(Packet request, Packet response) {
    Lock lock(m_block_mutex);
    auto waiting = m_block_call_map.find(request->getSequence());
    if (waiting == m_block_call_map.end()) return;
    *waiting->second.response = std::move(response);
    waiting->second.semaphore->post();
}

int CStreamCore::attachNotifyProc(int16_t cmd, const NotifyProc& proc) {
    if (proc.empty()) return -1;
    Lock lock(m_mutex);
    return m_notify_map.emplace(cmd, proc).second ? 0 : -1;
}

int CStreamCore::detachNotifyProc(int16_t cmd) {
    Lock lock(m_mutex);
    return m_notify_map.erase(cmd) == 1 ? 0 : -1;
}

}  // namespace Norvale::ZELK
