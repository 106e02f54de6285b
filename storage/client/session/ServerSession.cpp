#include "storage/client/session/ServerSession.h"

#include <chrono>
#include <set>

#include "platform/infra/LastError.h"
#include "storage/client/session/SessionLog.h"

namespace Norvale::ZELK {

namespace {

// The open sessions of the process.
struct Registry {
    std::mutex mutex;
    std::set<ServerSession*> sessions;
};
Registry& registry() {
    static Registry& leaked = *new Registry;  // sessions may end later than static objects
    return leaked;
}

}  // namespace

ServerSession::ServerSession(const ServerTexts& texts)
    : m_texts(texts), m_heartbeatTimer(texts.timer) {
    Registry& all = registry();
    std::lock_guard lock(all.mutex);
    all.sessions.insert(this);
}

ServerSession::~ServerSession() = default;

void ServerSession::end() {
    {
        Registry& all = registry();
        std::lock_guard lock(all.mutex);
        all.sessions.erase(this);
    }
    close();
}

void ServerSession::closeAll() {
    Registry& all = registry();
    std::lock_guard lock(all.mutex);
    for (ServerSession* session : all.sessions) session->close();
}

ServerSession::State ServerSession::getState() const {
    std::lock_guard lock(m_mutex);
    return m_state;
}

void ServerSession::close() {
    SESSION_LOG(Info, 0, "begin close");
    m_heartbeatTimer.stopAndWait();
    onClosing();
    SESSION_LOG(Info, 0, "close timer success");
    Lock lock(m_mutex);
    if (m_stream) {
        m_state = closing;
        m_changed.notify_all();
        std::shared_ptr<CStream> stream = m_stream;
        // The closed event may come from inside this call.
        lock.unlock();
        stream->close();
        stream.reset();
        lock.lock();
        m_changed.wait(lock, [this] { return !m_stream; });
    } else {
        SESSION_LOG(Info, 0, "%s state close", m_state == init ? "init" : "error");
    }
    m_state = closed;
    m_changed.notify_all();
    m_changed.wait(lock, [this] { return m_operations == 0 && !m_isTelling; });
    lock.unlock();
    dropAllReq();
    SESSION_LOG(Info, 0, "close ok");
}

// Calls `use` with the stream of a logged-in session; -1 without a login.
template <class Use>
int ServerSession::useStream(Use use) {
    Lock lock(m_mutex);
    if (m_state != loggedIn) return -1;
    ++m_operations;
    std::shared_ptr<CStream> stream = m_stream;
    lock.unlock();
    int result = use(*stream);
    stream.reset();
    lock.lock();
    --m_operations;
    m_changed.notify_all();
    return result;
}

int ServerSession::callLater(const PacketPtr& request, const CStream::ResponseProc& proc) {
    int result = useStream([&](CStream& stream) { return stream.call(request, proc, m_timeout); });
    if (result == 0) (CSdkStat::instance()->*m_texts.countTimeout)();
    return result;
}

int ServerSession::sendNotify(const PacketPtr& notify) {
    return useStream([&](CStream& stream) { return stream.send(notify); });
}

// While a link is being made again. False when the session cannot be used.
bool ServerSession::waitForLogin(Lock& lock) {
    m_changed.wait_for(lock, std::chrono::milliseconds(m_timeout), [this] {
        return m_state != reconnecting && m_state != disconnected && m_state != loggingIn;
    });
    return m_state == loggedIn;
}

CallResult ServerSession::call(const PacketPtr& request) {
    CallResult result;
    Lock lock(m_mutex);
    ++m_operations;
    if (waitForLogin(lock)) {
        result.wasSent = true;
        unsigned loginCount = m_loginCount;
        std::shared_ptr<CStream> stream = m_stream;
        lock.unlock();
        stream->call(request, &result.response, m_timeout);
        stream.reset();
        lock.lock();
        result.isRepeated = m_loginCount != loginCount;
    }
    --m_operations;
    m_changed.notify_all();
    return result;
}

// The code of a failed call, or 0. Writes the log line and sets the last error.
int ServerSession::judge(const CallResult& result, bool isExpectedClass, int errorType,
                         const CallTexts& texts) const {
    auto fail = [&](int code, CallTexts::Level level, const std::string& text) {
        Infra::setLastError(code);
        std::string last = texts.codeStandsLast && result.response ? std::to_string(code) : "";
        (level == CallTexts::kWarn ? zelkLogWarn : zelkLogError)(
            "#%d,%s::%s %d, %s%s\n", texts.codeStandsLast ? 0 : code, m_texts.client,
            texts.function, texts.line, text.c_str(), last.c_str());
        return code;
    };
    if (!result.wasSent) {
        std::string text = "state " + std::to_string(getState()) + " is not connected";
        return fail(m_texts.networkError, CallTexts::kError, text);
    }
    if (!result.response) {
        (CSdkStat::instance()->*m_texts.countTimeout)();
        int code = texts.noAnswerCode != 0 ? texts.noAnswerCode : m_texts.networkError;
        return fail(code, texts.noAnswerLevel, texts.noAnswer);
    }
    if (errorType == 0 && (!isExpectedClass || result.response->isUndecodable()))
        errorType = kErrorMessageParse;
    if (errorType == 0) return 0;
    if (errorType == texts.quietError) {
        Infra::setLastError(errorType);
        return errorType;
    }
    fail(errorType, texts.errorLevel, texts.error);
    result.response->printPacket();
    return errorType;
}

}  // namespace Norvale::ZELK
