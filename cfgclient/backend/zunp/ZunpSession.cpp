#include "cfgclient/backend/zunp/ZunpSession.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "cfgclient/backend/zunp/EngineUse.h"
#include "platform/kbl/Log.h"

namespace opt_net {
namespace {

int64_t secondsNow() {
    using namespace std::chrono;
    return duration_cast<seconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

CZunpSession::CZunpSession(std::shared_ptr<kbl::DNetEngine> engine) : m_engine(std::move(engine)) {}

CZunpSession::~CZunpSession() {
    Stop();
}

bool CZunpSession::Stop() {
    if (m_timers) m_timers->Stop(this);
    m_timers.reset();
    return ThreadBase::Stop();
}

int CZunpSession::SetTimeout(int /*configured*/, const int* idleSeconds) {
    constexpr int kCheckPeriod = 5;
    if (idleSeconds) m_idleSeconds = *idleSeconds;
    m_timers = timerManager();
    if (m_timers) m_timers->Start(this, kCheckPeriod);
    return 0;
}

int CZunpSession::Bind(int command, COptCallBackBase* handler) {
    kbl::DMutexGuard lock(m_lock);
    Handlers& handlers = m_handlers[command];
    if (std::ranges::find(handlers, handler) == handlers.end()) handlers.push_back(handler);
    return 0;
}

int CZunpSession::Unbind(int command, COptCallBackBase* handler) {
    kbl::DMutexGuard lock(m_lock);
    std::erase(m_handlers[command], handler);
    return 0;
}

CZunpSession::Handlers CZunpSession::handlersOf(int command) {
    kbl::DMutexGuard lock(m_lock);
    auto found = m_handlers.find(command);
    return found == m_handlers.end() ? Handlers{} : found->second;
}

int CZunpSession::SetSocket(kbl::DSocketId socket) {
    if (socket != kbl::kNoSocket) m_connection = socket;
    m_socket = socket;
    return 0;
}

int CZunpSession::Close() {
    kbl::DSocketId socket = m_socket.exchange(kbl::kNoSocket);
    if (socket != kbl::kNoSocket) m_engine->CloseSocket(socket);
    m_lastActivity = 0;
    return 0;
}

int CZunpSession::PushMessage(std::unique_ptr<CZunpDataMessage> message) {
    kbl::DMutexGuard lock(m_lock);
    m_received.push_back(std::move(message));
    m_arrived.notify_one();
    return 0;
}

void CZunpSession::AfterReceived(std::function<void()> action) {
    kbl::DMutexGuard lock(m_lock);
    m_lastAction = std::move(action);
    m_arrived.notify_one();
}

std::function<void()> CZunpSession::takeLastAction() {
    kbl::DMutexGuard lock(m_lock);
    return m_received.empty() && isRunning() ? std::exchange(m_lastAction, {}) : nullptr;
}

std::unique_ptr<CZunpDataMessage> CZunpSession::PopMessage() {
    std::unique_lock lock(m_lock);
    m_arrived.wait(lock, [this] { return !m_received.empty() || m_lastAction || !isRunning(); });
    if (m_received.empty()) return nullptr;
    auto message = std::move(m_received.front());
    m_received.pop_front();
    return message;
}

void CZunpSession::wake() {
    kbl::DMutexGuard lock(m_lock);
    m_arrived.notify_one();
}

int CZunpSession::run() {
    auto block = PopMessage();
    if (!block) {
        if (auto action = takeLastAction()) action();
        return 0;
    }
    if (m_ignoring || block->bytes().empty()) return 0;
    m_lastActivity = secondsNow();
    if (decodeBlock(block->bytes())) return 0;
    // What follows in the queue can't be told apart any more: its files would be stored under
    // wrong names.
    IgnoreRest();
    Close();
    return 0;
}

// False when the peer sent what can't be understood.
bool CZunpSession::decodeBlock(std::string_view block) {
    while (!block.empty() && !m_ignoring) {
        const int size = static_cast<int>(block.size());
        int taken = 0;
        const int result = m_reader.FeedBytes(block.data(), size, &taken);
        KBL_LOG(4, "\nrecv buf size=%d------------->dec=%d \n", size, taken);
        if (result == ZUNP_PARSE_ERROR) {
            KBL_LOG(4, "\nerror recv buf parse failed size=%d------------->dec=%d \n", size, taken);
            return false;
        }
        block.remove_prefix(static_cast<size_t>(taken));
        if (result == ZUNP_PARSE_NEED_MORE || result == ZUNP_PARSE_HEADER_PART) continue;
        if (!dispatchMessage(result == ZUNP_PARSE_COMPLETE)) return false;
    }
    return true;
}

bool CZunpSession::dispatchMessage(bool complete) {
    const ZunpMsgHeader& header = *m_reader.MessageHeader();
    if (header.kind != ZUNP_KIND_REQUEST && header.kind != ZUNP_KIND_REPLY) {
        KBL_LOG(4, "\nerror recv unknow pkg \n");
        return false;
    }
    const int command = static_cast<int>(header.command);
    const int fixedLength =
        header.kind == ZUNP_KIND_REQUEST ? RequestLength(command) : ReplyLength(command);
    const int size = static_cast<int>(m_reader.messageSize());

    if (m_reader.consumedSize() == 0) {
        m_consumeFlags = 0;  // may be left over from a message that broke off
    } else if (m_consumeFlags == 0) {
        m_reader.ConsumeMessage(m_reader.messageSize());  // nobody wanted the rest
        return true;
    }
    if (m_consumeFlags == 0 && size < fixedLength && !complete) return true;

    const char* data = size ? m_reader.messageData() : nullptr;
    for (COptCallBackBase* handler : handlersOf(command))
        handler->OnMessageCallBack(m_connection, command, data, size, &m_consumeFlags);

    if ((m_consumeFlags & ZUNP_CONSUME_FIXED) && fixedLength > 0)
        m_reader.ConsumeMessage(static_cast<size_t>(fixedLength));
    if (m_consumeFlags != ZUNP_CONSUME_FIXED)  // nor is what nobody takes kept
        m_reader.ConsumeMessage(m_reader.messageSize());
    KBL_LOG(4, "recv cmd=%d, buf size=%zu, ship=%u\n", command, m_reader.messageSize(),
            m_consumeFlags);
    if (complete) m_consumeFlags = 0;
    return true;
}

int CZunpSession::SendBlock(const void* data, int length) {
    constexpr size_t kMaxSend = 32768;
    const kbl::DSocketId socket = m_socket;
    if (!m_engine || socket == kbl::kNoSocket || length < 0) return -1;
    if (m_writer.WriteChunk(data, static_cast<size_t>(length)) != 0) return -1;

    for (std::string_view rest = m_writer.frame(); !rest.empty();) {
        const int part = static_cast<int>(std::min(rest.size(), kMaxSend));
        KBL_LOG(4, "SendBlock::SendBlock socket %d len %d ", socket, part);
        if (m_engine->Send(socket, rest.data(), part) != 0 || !isRunning()) {
            Close();
            return -1;
        }
        rest.remove_prefix(static_cast<size_t>(part));
    }
    m_lastActivity = secondsNow();
    return 0;
}

void CZunpSession::OnTimeout() {
    const int64_t last = m_lastActivity, now = secondsNow();
    if (last <= 0 || now - last <= m_idleSeconds) return;
    KBL_LOG(4, "time out!! sock=%d, last time=%u, now time=%u\n", m_socket.load(),
            static_cast<unsigned>(last), static_cast<unsigned>(now));
    Close();
}

}  // namespace opt_net
