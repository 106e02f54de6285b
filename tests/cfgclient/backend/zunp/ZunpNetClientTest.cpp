#include "cfgclient/backend/zunp/ZunpNetClient.h"

#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QThread>
#include <thread>

#include "cfgclient/backend/zunp/QtClientNetExceptNotify.h"
#include "tests/cfgclient/backend/zunp/AgentConnection.h"

using namespace opt_net;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using ZunpNetClient = AgentConnection;

TEST_F(ZunpNetClient, NeedsASessionAndAnAgent) {
    EXPECT_EQ(sendLogin(), -1);
    m_client->Init();
    EXPECT_EQ(sendLogin(), -1);
    FakeAgent agent;
    agent.stop();
    EXPECT_EQ(m_client->Connect("127.0.0.1", agent.port()), -1);
    EXPECT_THAT(m_losses.now(), IsEmpty());
}

TEST_F(ZunpNetClient, ReportsALostConnectionOnceAndAfterARefusalAsSuch) {
    for (bool accepted : {false, true}) {
        FakeAgent agent;
        m_client->Init();
        ASSERT_GT(m_client->Connect("127.0.0.1", agent.port()), 0);
        ASSERT_EQ(sendLogin(), 0);
        ASSERT_TRUE(agent.awaitLog("login accepted"));
        if (!accepted) m_client->SetHeartBeatAccepted(false);
        agent.stop();
        m_losses.await(accepted ? 2 : 1);
        EXPECT_EQ(sendLogin(), -1);
    }
    EXPECT_THAT(m_losses.now(), ElementsAre("refused", "network"));
}

TEST_F(ZunpNetClient, ANewLoginClosesTheOldConnectionSilently) {
    FakeAgent agent;  // serves one client at a time
    for (int login = 0; login < 3; ++login) {
        m_client->Init();
        ASSERT_GT(m_client->Connect("127.0.0.1", agent.port()), 0);
        ASSERT_EQ(sendLogin(), 0);
    }
    ASSERT_TRUE(
        agent.awaitLog("login accepted\nclosed: the connection ended\nlogin accepted\n"
                       "closed: the connection ended\nlogin accepted\n"));
    EXPECT_THAT(m_losses.now(), IsEmpty());
}

TEST_F(ZunpNetClient, KeepsToItsFirstConnection) {
    FakeAgent first, second;
    m_client->Init();
    ASSERT_GT(m_client->Connect("127.0.0.1", first.port()), 0);
    ASSERT_GT(m_client->Connect("127.0.0.1", second.port()), 0);
    ASSERT_EQ(sendLogin(), 0);
    EXPECT_TRUE(first.awaitLog("login accepted"));
}

TEST_F(ZunpNetClient, ClosesAConnectionThatWasIdleForLong) {
    FakeAgent agent;
    auto engine = std::make_shared<kbl::DNetEngine>();
    ASSERT_EQ(engine->StartEngine(3, 16, 1), 0);
    kbl::DSocketId socket = engine->CreateSocket(m_client.get());
    ASSERT_EQ(engine->StartTcpClient(socket, "127.0.0.1", agent.port(), 5000), 0);

    kbl::DRef<CZunpSession> session = new CZunpSession(engine);
    int longAgo = -1;
    session->SetTimeout(0, &longAgo);
    session->Start();
    session->SetSocket(socket);
    session->OnTimeout();
    EXPECT_EQ(session->GetSocket(), socket) << "nothing has ever happened on it";
    auto message = ZunpFixedPart::request(ZUNP_CMD_GET_FILE);
    ASSERT_EQ(session->SendBlock(message.data(), message.size()), 0);
    session->OnTimeout();
    EXPECT_EQ(session->GetSocket(), kbl::kNoSocket);
    EXPECT_TRUE(agent.awaitLog("closed: the connection ended"));
    session->Stop();
}

// A window, as the notifier knows it.
class Window : public QObject {
    Q_OBJECT

  public:
    std::vector<std::string> heard;

  public slots:
    void OnNotifyErr() { hear("network"); }
    void OnNotifyHeartErr() { hear("refused"); }

  private:
    void hear(const char* what) {
        EXPECT_EQ(QThread::currentThread(), thread());
        heard.push_back(what);
    }
};

TEST(QtClientNetExceptNotify, TellsTheCurrentWindowOnItsOwnThread) {
    int count = 1;
    char name[] = "test";
    char* arguments[] = {name, nullptr};
    QCoreApplication application(count, arguments);
    CQtClientNetExceptNotify notify;
    Window login, main;
    notify.SetReceiver(&login);
    notify.SetReceiver(&main);
    std::thread([&] {
        notify.GetNotify()->OnNetErr(1, 0);
        notify.GetNotify()->OnHeartErr(1, 0);
    }).join();
    EXPECT_THAT(main.heard, IsEmpty());
    QCoreApplication::processEvents();
    EXPECT_THAT(main.heard, ElementsAre("network", "refused"));
    EXPECT_THAT(login.heard, IsEmpty());
}

}  // namespace

#include "ZunpNetClientTest.moc"
