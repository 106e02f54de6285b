#include <sys/socket.h>

#include "storage/base/net/Event.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/transport/Connection.h"

namespace Norvale::ZELK {

using namespace NetFramework;
using Infra::CGuard;

namespace {

// Beyond the first pair packets are refused, and wanted again from the second on.
constexpr size_t kMaxQueued = 19;
constexpr uint64_t kMaxQueuedBytes = 4 << 20;
constexpr size_t kResumeQueued = 10;
constexpr uint64_t kResumeQueuedBytes = 2 << 20;

}  // namespace

int CConnection::handle_input(int fd) {
    size_t room;
    int received;
    do {
        {
            CGuard guard(m_mutex);
            if (!isMine(fd) || m_state == connConnecting) return 0;
            m_parser.setBufferSize(m_recvSize);
            m_recvSize = m_parser.getLength();
            const std::span<const iovec> space = m_parser.getSpace();
            room = space.front().iov_len + (space.size() > 1 ? space.back().iov_len : 0);
            received = m_sock.ReadV(space.data(), static_cast<int>(space.size()));
        }
        int packets = received > 0 ? m_parser.putDataLen(received) : received;
        for (; packets > 0; --packets) raise(ConnPacket, m_parser.getPacket());
        if (packets < 0) {
            int event;
            {
                CGuard guard(m_mutex);
                event = linkBroken();
            }
            raise(event);
            return 0;
        }
        // The rest of a large packet is on its way, mostly faster than the next event would be.
    } while (received == static_cast<int>(room) || (received > 0 && m_parser.isInsideBody()));
    return 0;
}

int CConnection::send(const Packet& packet, bool isMore) {
    if (!packet) {
        zelkLogWarn("#%d,CConnection::send %d error, pkt = null\n", 0, __LINE__);
        return -1;
    }
    CGuard guard(m_mutex);
    if (m_state != connConnected) return -1;
    if (isFull() && !m_isBlocked && !sendQueued()) return -1;
    if (m_refused || isFull()) {
        zelkLogInfo(
            "CConnection::send %d error, %p too many packet is buffered,remote ip:%s, pkt "
            "num:%u, size:%u!\n",
            __LINE__, static_cast<void*>(this), m_remoteIp,
            static_cast<unsigned>(m_sendList.size()), static_cast<unsigned>(m_queuedBytes));
        m_refused = true;
        return 0;
    }
    enqueue(packet);
    return isMore || m_isBlocked || sendQueued() ? 1 : -1;
}

void CConnection::flush() {
    CGuard guard(m_mutex);
    if (m_state == connConnected && !m_isBlocked) sendQueued();
}

bool CConnection::isFull() const {
    return m_sendList.size() > kMaxQueued || m_queuedBytes > kMaxQueuedBytes;
}

// A packet that cannot be serialised, as it is too large, is dropped: a
// call then ends by its time-out, and the link goes on.
void CConnection::enqueue(const Packet& packet) {
    // A packet may be sent again while it waits. What is written in part must stay as it is.
    const bool isBegun = m_written > 0 && packet == m_sendList.front().packet;
    const char* data = isBegun ? m_sendList.front().data : packet->getData();
    if (!data) {
        zelkLogError(
            "#%d,CConnection::enqueue %d error, a packet cannot be serialised, cmd:%d, seq:%u\n", 0,
            __LINE__, packet->getPktCmd(), packet->getSequence());
        return;
    }
    for (Queued& each : m_sendList)
        if (each.packet == packet) each.data = data;
    m_sendList.push_back({packet, data, packet->getDataLen()});
    m_queuedBytes += m_sendList.back().size;
}

// On the caller's thread. False when the link is broken.
bool CConnection::sendQueued() {
    if (m_sendList.empty()) return true;
    const int sent = writeOnce();
    if (sent < 0) {
        zelkLogError(
            "#%d,CConnection::sendQueued %d error, num is %d, m_cur_pkt is %llu, "
            "m_cur_pkt_total_size "
            "is %d\n",
            0, __LINE__, sent, reinterpret_cast<unsigned long long>(m_sendList.front().data),
            static_cast<int>(m_sendList.front().size));
        // The reactor finds the link ended, reads what still came and raises ConnDisconnected: the
        // caller may hold the owner's lock.
        ::shutdown(m_sock.GetHandle(), SHUT_RDWR);
        return false;
    }
    m_isBlocked = !m_sendList.empty();
    if (m_isBlocked) RegisterSock(m_sock, kSockOutput, 0);
    return true;
}

// Offers the whole queue to the socket and drops what it took. The number of bytes, or -1.
int CConnection::writeOnce() {
    iovec pieces[kMaxQueued + 1];
    int count = 0;
    for (const Queued& each : m_sendList)
        pieces[count++] = {const_cast<char*>(each.data), each.size};
    pieces[0] = {static_cast<char*>(pieces[0].iov_base) + m_written, pieces[0].iov_len - m_written};
    const int sent = m_sock.WriteV(pieces, count);
    if (sent <= 0) return sent;
    m_written += sent;
    while (!m_sendList.empty() && m_written >= m_sendList.front().size) {
        m_written -= m_sendList.front().size;
        m_queuedBytes -= m_sendList.front().size;
        m_sendList.pop_front();
    }
    return sent;
}

int CConnection::writeQueued(int& event) {
    while (!m_sendList.empty()) {
        const int sent = writeOnce();
        if (sent == 0) break;
        if (sent < 0) {
            event = linkBroken();
            return -1;
        }
        if (m_sendList.empty()) {
            UnregisterSock(m_sock, kSockOutput);
            m_isBlocked = false;
        }
        if (m_sendList.empty() || (m_refused && m_sendList.size() <= kResumeQueued &&
                                   m_queuedBytes <= kResumeQueuedBytes)) {
            m_refused = false;
            event = ConnWritable;
        }
    }
    return 1;
}

}  // namespace Norvale::ZELK
