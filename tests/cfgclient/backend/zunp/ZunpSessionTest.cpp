#include "cfgclient/backend/zunp/ZunpSession.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>

using namespace opt_net;

namespace {

constexpr kbl::DSocketId kSocket = 7;

// Notes the size of each call, and answers with flags like a receiver of files when told to.
class Recorder : public COptCallBackBase {
  public:
    explicit Recorder(std::vector<uint32_t> flags = {}) : m_flags(std::move(flags)) {}

    int OnMessageCallBack(kbl::DSocketId socket, int, const char*, int size,
                          uint32_t* flags) override {
        std::lock_guard lock(m_lock);
        EXPECT_EQ(socket, kSocket);
        if (m_sizes.size() < m_flags.size()) *flags = m_flags[m_sizes.size()];
        m_sizes.push_back(size);
        m_called.notify_all();
        return 0;
    }
    std::vector<int> await(size_t calls) {
        std::unique_lock lock(m_lock);
        m_called.wait(lock, [&] { return m_sizes.size() >= calls; });
        return m_sizes;
    }

  private:
    std::mutex m_lock;
    std::condition_variable m_called;
    std::vector<uint32_t> m_flags;
    std::vector<int> m_sizes;
};

// A session without a connection, fed with what an agent would send.
class ZunpSession : public testing::Test {
  protected:
    ZunpSession() : m_session(new CZunpSession(std::make_shared<kbl::DNetEngine>())) {
        m_session->SetSocket(kSocket);
        m_session->Start();
    }
    ~ZunpSession() override { m_session->Stop(); }

    static std::string reply(int command, size_t payload = 0) {
        auto part = ZunpFixedPart::reply(ZunpFixedPart::request(command).header());
        if (payload) part.putFileSize(kReplySizeOffset, payload);
        return std::string(part.data(), static_cast<size_t>(part.size())).append(payload, 'x');
    }
    std::string frame(std::string_view piece) {
        EXPECT_EQ(m_agent->WriteChunk(piece.data(), piece.size()), 0);
        return std::string(m_agent->frame());
    }
    void push(std::string_view bytes) {
        m_session->PushMessage(
            std::make_unique<CZunpDataMessage>(bytes.data(), static_cast<int>(bytes.size())));
    }

    kbl::DRef<CZunpSession> m_session;
    std::unique_ptr<ZunpFrameWriter> m_agent = std::make_unique<ZunpFrameWriter>();
};

TEST_F(ZunpSession, HandsEachMessageToItsHandlersOnce) {
    Recorder logins, files;
    m_session->Bind(ZUNP_CMD_HEARTBEAT, &logins);
    m_session->Bind(ZUNP_CMD_HEARTBEAT, &logins);
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);

    std::string login = frame(reply(ZUNP_CMD_HEARTBEAT));
    push(login.substr(0, 32));
    push(login.substr(32) + frame(reply(ZUNP_CMD_GET_FILE)));
    EXPECT_THAT(files.await(1), testing::ElementsAre(120));
    EXPECT_THAT(logins.await(1), testing::ElementsAre(112));

    m_session->Unbind(ZUNP_CMD_HEARTBEAT, &logins);
    push(frame(reply(ZUNP_CMD_HEARTBEAT)) + frame(reply(ZUNP_CMD_GET_FILE)));
    files.await(2);
    EXPECT_EQ(logins.await(1).size(), 1u);
}

TEST_F(ZunpSession, StreamsAFileFrameByFrame) {
    Recorder files({3, 2, 2, 2, 0});
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);
    const std::string message = reply(ZUNP_CMD_GET_FILE, 100000);
    push(frame(std::string_view(message).substr(0, 120)));
    for (size_t at = 120; at < message.size(); at += 32768)
        push(frame(std::string_view(message).substr(at, 32768)));
    EXPECT_THAT(files.await(5), testing::ElementsAre(120, 32768, 32768, 32768, 1696));
}

TEST_F(ZunpSession, DropsWhatNoHandlerTakes) {
    Recorder files;
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);
    const std::string message = reply(ZUNP_CMD_GET_FILE, 500);
    for (size_t at : {0, 220, 420})
        push(frame(std::string_view(message).substr(at, at ? 200 : 220)));
    push(frame(reply(ZUNP_CMD_GET_FILE)));
    EXPECT_THAT(files.await(2), testing::ElementsAre(220, 120));
}

TEST_F(ZunpSession, HandsOutWhatCameBeforeTheConnectionEnded) {
    Recorder files({3, 0});
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);
    const std::string message = reply(ZUNP_CMD_GET_FILE, 500);
    push(frame(std::string_view(message).substr(0, 120)));
    files.await(1);
    m_session->SetSocket(kbl::kNoSocket);
    push(frame(std::string_view(message).substr(120)));
    EXPECT_THAT(files.await(2), testing::ElementsAre(120, 500));
}

// The files behind a broken one would be stored under wrong names.
TEST_F(ZunpSession, HandsOutNothingBehindABrokenFrame) {
    Recorder files;
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);
    const std::string next = frame(reply(ZUNP_CMD_GET_FILE));
    std::string broken = next;
    broken[32] ^= 1;
    push(broken);
    push(next);
    while (m_session->GetSocket() != kbl::kNoSocket) AX_Sleep(1);
    m_session->Stop();
    EXPECT_THAT(files.await(0), testing::IsEmpty());
}

TEST_F(ZunpSession, WaitsForTheWholeFixedPart) {
    Recorder files;
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);
    const std::string message = reply(ZUNP_CMD_GET_FILE);
    push(frame(std::string_view(message).substr(0, 60)));
    push(frame(std::string_view(message).substr(60)));
    EXPECT_THAT(files.await(1), testing::ElementsAre(120));
}

TEST_F(ZunpSession, HandsOutAMessageThatIsTooShort) {
    Recorder files;
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);
    std::string shortMessage = reply(ZUNP_CMD_GET_FILE).substr(0, 100);
    shortMessage[24] = 100;  // its total length
    push(frame(shortMessage) + frame(reply(ZUNP_CMD_GET_FILE)));
    EXPECT_THAT(files.await(2), testing::ElementsAre(100, 120));
}

TEST_F(ZunpSession, ForgetsTheFlagsOfAMessageThatBrokeOff) {
    Recorder files({3, 2, 0});
    m_session->Bind(ZUNP_CMD_GET_FILE, &files);
    const std::string message = reply(ZUNP_CMD_GET_FILE, 5000);
    push(frame(std::string_view(message).substr(0, 120)));
    push(frame(std::string_view(message).substr(120, 80)));
    m_agent = std::make_unique<ZunpFrameWriter>();
    const std::string next = reply(ZUNP_CMD_GET_FILE);
    push(frame(std::string_view(next).substr(0, 60)));
    push(frame(std::string_view(next).substr(60)));
    EXPECT_THAT(files.await(3), testing::ElementsAre(120, 80, 120));
}

}  // namespace
