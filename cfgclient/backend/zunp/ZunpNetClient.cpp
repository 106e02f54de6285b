#include "cfgclient/backend/zunp/ZunpNetClient.h"

#include <cerrno>
#include <mutex>
#include <utility>

#include "cfgclient/backend/zunp/EngineUse.h"
#include "platform/kbl/Log.h"

namespace opt_net {
namespace {

constexpr int kSessionCount = 1;
constexpr int kConnectMs = 5000;
constexpr std::chrono::seconds kFirstAnswer{2};
constexpr std::chrono::seconds kParting{2};

struct Process {
    std::mutex lock;
    kbl::DRef<CZunpNetClient> client;
};

// Never destroyed: the program releases the client itself.
Process& process() {
    static Process& instance = *new Process;
    return instance;
}

// A handler may still be running for a message that came before it was unbound.
void letHandlersFinish() {
    AX_Sleep(10);
}

}  // namespace

kbl::DRef<CZunpNetClient> CZunpNetClient::Instance() {
    std::lock_guard lock(process().lock);
    if (!process().client) process().client = new CZunpNetClient;
    return process().client;
}

void CZunpNetClient::ReleaseInstance() {
    kbl::DRef<CZunpNetClient> client;
    {
        std::lock_guard lock(process().lock);
        client = process().client;
    }
    if (!client) return;
    client->SetNotify(nullptr);
    client->closeAll();  // handlers that still run find this client, not a new one
    {
        std::lock_guard lock(process().lock);
        process().client = {};
    }
    client->releaseEngine();
}

CZunpNetClient::~CZunpNetClient() {
    closeAll();
}

void CZunpNetClient::closeAll() {
    AwaitAnswers();
    closeFinished(finishSending());
    std::set<kbl::DSocketId> sockets;
    std::map<int, kbl::DRef<CZunpSession>> sessions;
    {
        kbl::DMutexGuard lock(m_lock);
        sockets.swap(m_sockets);
        sessions.swap(m_sessions);
    }
    for (kbl::DSocketId socket : sockets) CloseSocket(socket);
    for (const auto& [index, session] : sessions) session->Stop();
}

int CZunpNetClient::Init(const char*, int) {
    closeAll();
    m_heartBeatAccepted = true;
    m_sentFiles.Begin();
    kbl::DMutexGuard lock(m_lock);
    for (int index = 0; index < kSessionCount; ++index) {
        kbl::DRef<CZunpSession> session = new CZunpSession(netEngine());
        session->SetTimeout(0);
        session->Bind(ZUNP_CMD_SEND_FILE, &m_sentFiles);
        session->Bind(ZUNP_CMD_HEARTBEAT, &m_sentFiles);
        session->Start();
        m_sessions[index] = session;
    }
    return 0;
}

int CZunpNetClient::Bind(int command, COptCallBackBase* handler) {
    kbl::DMutexGuard lock(m_lock);
    for (const auto& [index, session] : m_sessions) session->Bind(command, handler);
    return 0;
}

int CZunpNetClient::Unbind(int command, COptCallBackBase* handler) {
    {
        kbl::DMutexGuard lock(m_lock);
        for (const auto& [index, session] : m_sessions) session->Unbind(command, handler);
    }
    letHandlersFinish();
    return 0;
}

int CZunpNetClient::Connect(const std::string& address, int port) {
    {
        kbl::DMutexGuard lock(m_lock);
        m_address = address;
        m_port = port;
    }
    return StartClient();
}

int CZunpNetClient::StartClient() {
    kbl::DMutexGuard message(m_messageLock);
    std::string address;
    int port;
    {
        kbl::DMutexGuard lock(m_lock);
        address = m_address;
        port = m_port;
    }
    auto engine = netEngine();
    kbl::DSocketId socket = engine ? engine->CreateSocket(this) : kbl::kNoSocket;
    // Attached before it is connected, so that nothing the agent does is missed.
    if (socket != kbl::kNoSocket) attach(socket);
    if (socket == kbl::kNoSocket ||
        engine->StartTcpClient(socket, address.c_str(), port, kConnectMs) != 0) {
        detach(socket);
        m_sentFiles.End(ECONNREFUSED);  // nobody will answer
        KBL_LOG(4, "start client fail ip=%s port=%d", address.c_str(), port);
        return -1;
    }
    KBL_LOG(4, "start client ip=%s port=%d", address.c_str(), port);
    return socket;
}

bool CZunpNetClient::IsConnected() {
    kbl::DMutexGuard lock(m_lock);
    return !m_sockets.empty();
}

void CZunpNetClient::attach(kbl::DSocketId socket) {
    kbl::DMutexGuard lock(m_lock);
    m_sockets.insert(socket);
    if (auto free = sessionOf(kbl::kNoSocket)) free->SetSocket(socket);
}

// True when the end of the socket is to be reported.
bool CZunpNetClient::detach(kbl::DSocketId socket) {
    kbl::DMutexGuard lock(m_lock);
    if (auto session = sessionOf(socket)) session->SetSocket(kbl::kNoSocket);
    return m_sockets.erase(socket) != 0;
}

kbl::DRef<CZunpSession> CZunpNetClient::firstSession() {
    kbl::DMutexGuard lock(m_lock);
    return m_sessions.empty() ? nullptr : m_sessions.begin()->second;
}

// The client lock is not held while the system takes the bytes: the agent may be waiting for
// us to read its answers first.
int CZunpNetClient::Send(kbl::DSocketId, const void* data, int length) {
    kbl::DMutexGuard message(m_messageLock);
    kbl::DRef<CZunpSession> session = firstSession();
    return session ? session->SendBlock(data, length) : -1;
}

void CZunpNetClient::AbandonMessage() {
    if (auto session = firstSession()) session->Close();
}

int CZunpNetClient::CloseSocket(kbl::DSocketId socket) {
    if (auto session = sessionOfConnection(socket)) session->IgnoreRest();
    if (auto engine = netEngine()) engine->CloseSocket(socket);
    return 0;
}

SentFiles CZunpNetClient::AwaitAnswers() {
    const bool finished = !m_sentFiles.AwaitFirst(kFirstAnswer) && finishSending();
    SentFiles files = m_sentFiles.Await(m_patience);
    files.unconfirmed = files.unconfirmed && finished;
    if (finished || !files.unanswered.empty()) closeFinished(finished || finishSending());
    return files;
}

// Our own end of the connection is no loss.
bool CZunpNetClient::finishSending() {
    kbl::DMutexGuard message(m_messageLock);
    kbl::DMutexGuard lock(m_lock);
    kbl::DRef<CZunpSession> session = firstSession();
    auto engine = netEngine();
    if (!session || !engine || m_sockets.erase(session->GetSocket()) == 0) return false;
    session->SetSocket(kbl::kNoSocket);
    return engine->FinishSending(session->GetConnection()) == 0;
}

// When our side was finished in order, the agent gets the time to end the connection too.
void CZunpNetClient::closeFinished(bool finished) {
    kbl::DRef<CZunpSession> session = firstSession();
    if (!session) return;
    session->IgnoreRest();
    if (finished) m_sentFiles.AwaitEnd(kParting);
    CloseSocket(session->GetConnection());
}

uint32_t CZunpNetClient::NextSequence() {
    kbl::DRef<CZunpSession> session = firstSession();
    return session ? session->NextSequence() : 0;
}

int CZunpNetClient::SetNotify(CNetExceptNotify* receiver) {
    kbl::DMutexGuard lock(m_lock);
    m_notify = receiver;
    return 0;
}

// Also when it is closed already: it gets what came before.
kbl::DRef<CZunpSession> CZunpNetClient::sessionOfConnection(kbl::DSocketId socket) {
    kbl::DMutexGuard lock(m_lock);
    for (const auto& [index, session] : m_sessions)
        if (session->GetConnection() == socket) return session;
    return {};
}

void CZunpNetClient::OnRecv(kbl::DSocketId socket, const char* data, int length, const char*, int) {
    if (auto session = sessionOfConnection(socket))
        session->PushMessage(std::make_unique<CZunpDataMessage>(data, length));
}

void CZunpNetClient::OnClose(kbl::DSocketId socket, int error) {
    KBL_LOG(4, "OnClose hSocket=%d error=%d\n", socket, error);
    if (auto session = sessionOfConnection(socket))
        session->AfterReceived([=, this] {
            reportEnd(socket, error);
            m_sentFiles.End(error);
        });
    else
        reportEnd(socket, error);
}

void CZunpNetClient::reportEnd(kbl::DSocketId socket, int error) {
    kbl::DMutexGuard lock(m_lock);  // also keeps the receiver alive
    if (!detach(socket) || !m_notify) return;
    if (m_heartBeatAccepted)
        m_notify->OnNetErr(socket, error);
    else
        m_notify->OnHeartErr(socket, error);
}

}  // namespace opt_net
