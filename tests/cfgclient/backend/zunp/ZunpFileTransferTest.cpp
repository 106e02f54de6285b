#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "cfgclient/backend/zunp/ZunpCallBackRecvFile.h"
#include "cfgclient/backend/zunp/ZunpSendFile.h"
#include "tests/cfgclient/backend/zunp/AgentConnection.h"

using namespace opt_net;
using testing::ElementsAre;
using Names = CZunpCallBackFile::Names;

namespace {

// Stores the files that the agent sends and notes the result of each.
class Receiver : public COptCallBackBase {
  public:
    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override {
        std::string name;
        int result = files.OnMessage(socket, command, data, size, name, flags);
        if (result != EM_ZUNP_NET_CALLBACK_RUNNING) results.add(result);
        return 0;
    }

    CZunpCallBackRecvFile files;
    Reports<int> results;
};

class ZunpFileTransfer : public AgentConnection {
  protected:
    ZunpFileTransfer() {
        m_client->Init();
        m_client->Bind(ZUNP_CMD_GET_FILE, &m_receiver);
        EXPECT_GT(m_client->Connect("127.0.0.1", m_agent.port()), 0);
    }

    void request(const std::string& path) {
        EXPECT_EQ(send(ZunpFixedPart::request(ZUNP_CMD_GET_FILE).putText(48, 1024, path)), 0);
    }
    std::vector<std::string> mirror() {
        std::vector<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(m_folder.path()))
            if (entry.is_regular_file())
                files.push_back(std::filesystem::relative(entry, m_folder.path()));
        std::ranges::sort(files);
        return files;
    }

    FakeAgent m_agent;
    TempFolder m_folder;
    Receiver m_receiver;
};

TEST_F(ZunpFileTransfer, StoresTheAnswersUnderTheNamesOfTheBatch) {
    const std::string big(100'000, 'b');
    std::ofstream(m_agent.root() + "/big") << big;
    m_folder.write("opt/PLX/CMS/CMS.xml", "an older and longer file" + big);
    m_receiver.files.SetFiles(ZUNP_SIDE_RESPONSE, {},
                              {{0, m_folder.path("opt\\PLX\\CMS\\CMS.xml")},
                               {1, m_folder.path("opt\\PLX\\new folder\\big")},
                               {2, m_folder.path("none")}});
    for (const char* path : {"*\\CMS\\CMS.xml", "*\\big", "*\\not there", "*\\big"}) request(path);
    EXPECT_THAT(m_receiver.results.await(4), ElementsAre(2, 2, 0, -2));
    EXPECT_EQ(m_folder.read("opt/PLX/CMS/CMS.xml"), m_agent.read("CMS/CMS.xml"));
    EXPECT_EQ(m_folder.read("opt/PLX/new folder/big"), big);
    EXPECT_THAT(mirror(), ElementsAre("none", "opt/PLX/CMS/CMS.xml", "opt/PLX/new folder/big"));
}

TEST_F(ZunpFileTransfer, AFileThatCannotBeStoredFailsAloneAndWhole) {
    m_folder.write("taken/by a folder", "");
    m_receiver.files.SetFiles(ZUNP_SIDE_RESPONSE, {},
                              {{0, m_folder.path("taken")}, {1, m_folder.path("DMS.conf")}});
    request("*\\CMS\\CMS.xml");
    request("*\\DMS\\DMS.conf");
    EXPECT_THAT(m_receiver.results.await(2), ElementsAre(-2, 0));
    EXPECT_EQ(m_folder.read("DMS.conf"), m_agent.read("DMS/DMS.conf"));
    EXPECT_THAT(mirror(), ElementsAre("DMS.conf", "taken/by a folder"));
}

TEST_F(ZunpFileTransfer, KeepsOtherMessagesOutOfAFile) {
    constexpr int kFiles = 10;
    Names remote, local;
    for (int i = 0; i < kFiles; ++i) {
        std::string name = "file" + std::to_string(i);
        remote[i] = "*\\" + name;
        local[i] = m_folder.write(name, std::string(300'000, static_cast<char>('a' + i)));
    }
    local[3] = m_folder.write("file3", "");
    CZunpSendFile sender;
    sender.SetFiles(ZUNP_SIDE_REQUEST, remote, local);

    std::atomic<bool> done = false;
    std::thread timer([&] {
        while (!done) EXPECT_EQ(sendLogin(), 0);
    });
    for (int i = 0; i < kFiles; ++i)
        EXPECT_EQ(sender.OnMessage(0, ZUNP_CMD_SEND_FILE, m_client.get(), 0),
                  i == kFiles - 1 ? EM_ZUNP_NET_CALLBACK_OK : EM_ZUNP_NET_CALLBACK_ONE_OK);
    EXPECT_EQ(sender.OnMessage(0, ZUNP_CMD_SEND_FILE, m_client.get(), 0), -2) << "batch is done";
    done = true;
    timer.join();

    ASSERT_TRUE(m_agent.awaitLog("put *\\file9"));
    for (int i = 0; i < kFiles; ++i) {
        std::string name = "file" + std::to_string(i);
        EXPECT_EQ(m_agent.read(name), i == 3 ? " " : m_folder.read(name)) << name;
    }
    EXPECT_EQ(m_agent.log().find("error"), std::string::npos) << m_agent.log();
}

TEST_F(ZunpFileTransfer, AFileThatBreaksOffEndsTheConnection) {
    // The system announces a whole page for this file and then gives a few bytes.
    const std::string shorter = "/sys/devices/system/cpu/online";
    std::error_code error;
    if (std::filesystem::file_size(shorter, error) < 1000 || error)
        GTEST_SKIP() << "no " << shorter;
    CZunpSendFile sender;
    sender.SetFiles(ZUNP_SIDE_REQUEST, {{0, "*\\CMS\\CMS.xml"}, {1, "*\\DMS\\DMS.conf"}},
                    {{0, shorter}, {1, m_folder.write("DMS.conf", "new")}});
    const std::string before = m_agent.read("CMS/CMS.xml");
    EXPECT_EQ(sender.OnMessage(0, ZUNP_CMD_SEND_FILE, m_client.get(), 0), -3);
    EXPECT_EQ(sender.OnMessage(0, ZUNP_CMD_SEND_FILE, m_client.get(), 0), -3);
    EXPECT_THAT(m_losses.await(1), ElementsAre("network"));
    ASSERT_TRUE(m_agent.awaitLog("closed"));
    EXPECT_EQ(m_agent.read("CMS/CMS.xml"), before);
}

// Closing earlier resets the link, which destroys what the agent has not read yet.
TEST_F(ZunpFileTransfer, ASlowAgentGetsAllFilesBeforeTheConnectionIsClosed) {
    constexpr int kFiles = 25;
    FakeAgent slow({"--delay", "0.1"});
    m_client->Init();
    ASSERT_GT(m_client->Connect("127.0.0.1", slow.port()), 0);
    const std::string local = m_folder.write("file", "content");
    Names remote, locals;
    for (int i = 0; i < kFiles; ++i) {
        remote[i] = "*\\file" + std::to_string(i);
        locals[i] = local;
    }
    CZunpSendFile sender;
    sender.SetFiles(ZUNP_SIDE_REQUEST, remote, locals);
    for (int i = 0; i < kFiles; ++i)
        EXPECT_GE(sender.OnMessage(0, ZUNP_CMD_SEND_FILE, m_client.get(), 0), 0);
    CZunpNetClient::ReleaseInstance();
    EXPECT_EQ(slow.read("file24"), "content");
}

TEST_F(ZunpFileTransfer, TellsWhichFilesALostConnectionLeavesUnanswered) {
    FakeAgent agent({"--freeze-after", "2"});
    m_client->Init();
    ASSERT_GT(m_client->Connect("127.0.0.1", agent.port()), 0);
    const std::string local = m_folder.write("file", "content");
    CZunpSendFile sender;
    sender.SetFiles(ZUNP_SIDE_REQUEST, {{0, "*\\a"}, {1, "*\\b"}, {2, "*\\c"}},
                    {{0, local}, {1, local}, {2, local}});
    for (int i = 0; i < 3; ++i) sender.OnMessage(0, ZUNP_CMD_SEND_FILE, m_client.get(), 0);
    ASSERT_TRUE(agent.awaitLog("put *\\b"));
    agent.stop();
    EXPECT_THAT(m_client->AwaitAnswers().unanswered, ElementsAre("*\\b", "*\\c"));
    EXPECT_THAT(m_client->AwaitAnswers().unanswered, testing::IsEmpty()) << "told once";
}

TEST_F(ZunpFileTransfer, AnAnswerWithoutAFileUsesUpItsName) {
    FakeAgent agent({"--fault", "short"});
    m_client->Init();
    m_client->Bind(ZUNP_CMD_GET_FILE, &m_receiver);
    ASSERT_GT(m_client->Connect("127.0.0.1", agent.port()), 0);
    m_receiver.files.SetFiles(ZUNP_SIDE_RESPONSE, {},
                              {{0, m_folder.path("CMS.xml")}, {1, m_folder.path("DMS.conf")}});
    request("*\\CMS\\CMS.xml");
    request("*\\DMS\\DMS.conf");
    EXPECT_THAT(m_receiver.results.await(2), ElementsAre(-2, 0));
    EXPECT_THAT(mirror(), ElementsAre("DMS.conf"));
    EXPECT_EQ(m_folder.read("DMS.conf"), agent.read("DMS/DMS.conf"));
}

// The answering side, with the calls that a session would make.
TEST(ZunpCallBackRecvFile, StoresPushedFilesWhereThePeerSays) {
    TempFolder folder;
    CZunpCallBackRecvFile files;
    files.SetFiles(ZUNP_SIDE_REQUEST, {}, {});
    std::string name;
    for (std::string content : {"first and longer", "second"}) {
        auto push = ZunpFixedPart::request(ZUNP_CMD_SEND_FILE);
        push.putText(48, 1024, folder.path("a\\file")).putFileSize(1072, content.size());
        uint32_t flags = 0;
        EXPECT_EQ(files.OnMessage(7, ZUNP_CMD_SEND_FILE, push.data(), push.size(), name, &flags),
                  1);
        EXPECT_EQ(flags, 3u);
        int size = static_cast<int>(content.size());
        EXPECT_EQ(files.OnMessage(7, ZUNP_CMD_SEND_FILE, content.data(), size, name, &flags), 0);
        EXPECT_EQ(flags, 0u);
        EXPECT_EQ(folder.read("a/file"), content);
    }
}

TEST(ZunpCallBackRecvFile, DropsWhatIsNoFile) {
    CZunpCallBackRecvFile files;
    TempFolder folder;
    files.SetFiles(ZUNP_SIDE_RESPONSE, {}, {{0, folder.path("none")}, {1, folder.path("file")}});
    auto answer = ZunpFixedPart::reply(ZunpFixedPart::request(ZUNP_CMD_GET_FILE).header());
    std::string name;
    uint32_t flags = 0;
    EXPECT_EQ(files.OnMessage(7, ZUNP_CMD_GET_FILE, answer.data(), 112, name, &flags), -2);
    EXPECT_EQ(flags, 2u);
    EXPECT_EQ(files.OnMessage(7, ZUNP_CMD_GET_FILE, "bytes", 5, name, &flags), 1);
    EXPECT_EQ(flags, 2u);

    auto word = ZunpFixedPart::reply(ZunpFixedPart::request(ZUNP_CMD_SEND_FILE).header());
    flags = 0;
    EXPECT_EQ(files.OnMessage(7, ZUNP_CMD_SEND_FILE, word.data(), word.size(), name, &flags), 1);
    EXPECT_EQ(flags, 2u);
    EXPECT_FALSE(std::filesystem::exists(folder.path("none")));
    EXPECT_EQ(files.GetLocalFileName(-1), folder.path("file")) << "the word used up a name";
}

}  // namespace
