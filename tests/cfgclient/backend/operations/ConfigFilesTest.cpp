#include <gmock/gmock.h>
#include <sys/resource.h>

#include "cfgclient/backend/documents/DataCenter.h"
#include "platform/windows/ProfileFile.h"
#include "tests/cfgclient/backend/operations/LoggedInClient.h"

using namespace opt_net;
using testing::ElementsAre;

namespace {

using ConfigFiles = LoggedInClient;

TEST_F(ConfigFiles, ADownloadThatBreaksLeavesTheMirrorWhole) {
    for (const char* fault : {"cut", "not-compressed", "padding", "stream", "raw-short", "raw-long",
                              "raw-huge", "magic", "kind"}) {
        FakeAgent agent({"--fault", fault, "--fault-at", "3"});
        std::filesystem::remove_all(mirror());
        std::string old = "what the mirror held before";
        std::filesystem::create_directories(mirror() + "/PLX/MTS");
        ASSERT_TRUE(windows::writeFileWhole(localFile(2), old));

        size_t losses = m_losses.now().size();
        login(agent);
        const bool isAllAskedFor = m_common.GetAllConfig() == 0;
        m_losses.await(losses + 1);
        EXPECT_EQ(m_losses.now().back(), "network") << fault;
        if (isAllAskedFor) {  // else the link broke before, and no file is taken any more
            while (!std::filesystem::exists(localFile(1))) AX_Sleep(1);  // it came before the fault
            EXPECT_EQ(read(localFile(1)), agent.read(serverFile(1))) << fault;
        }
        EXPECT_EQ(read(localFile(2)), old) << fault;
        EXPECT_FALSE(std::filesystem::exists(localFile(3))) << fault;
        EXPECT_NE(m_common.GetState(), COptCommon::kFinished) << fault;
    }
}

// Lets no file of this process grow beyond a size, like a disk that is full.
class FullDisk {
  public:
    explicit FullDisk(rlim_t size) {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_old);
        rlimit limit{size, m_old.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_old); }

  private:
    rlimit m_old;
};

TEST_F(ConfigFiles, AFullDiskFailsTheDownloadAndKeepsTheOldFiles) {
    FakeAgent agent;
    login(agent);
    ASSERT_EQ(m_common.GetConfigFile(0), 0);
    ASSERT_EQ(awaitDownload(), COptCommon::kFinished);
    const std::string before = read(localFile(0));
    std::ofstream(agent.root() + "/CMS/CMS.xml", std::ios::app) << "<!-- grown -->";

    FullDisk disk(before.size());
    ASSERT_EQ(m_common.GetConfigFile(0), 0);
    EXPECT_EQ(awaitDownload(), COptCommon::kFailed);
    EXPECT_EQ(read(localFile(0)), before);

    // A document that can't be saved whole leaves the file that is uploaded next.
    auto* document = zunp_client::CDataCenter::Instance()->GetCmsConfig();
    document->SetValue(2, "an address that makes the file longer than it was:9000");
    EXPECT_EQ(document->Save(), -1);
    EXPECT_EQ(m_common.SendConfigFile(0), 0);
    ASSERT_TRUE(agent.awaitLog("put *\\CMS\\CMS.xml"));
    EXPECT_EQ(agent.read("CMS/CMS.xml"), before);
}

TEST_F(ConfigFiles, AnUploadGoesOnBehindAFileThatFails) {
    FakeAgent agent;
    login(agent);
    ASSERT_EQ(m_common.GetAllConfig(), 0);
    ASSERT_EQ(awaitDownload(), COptCommon::kFinished);
    std::filesystem::remove(localFile(7));
    m_common.SetAllConfig();
    EXPECT_TRUE(m_common.IsSendFailed());
    EXPECT_EQ(m_common.GetDoneCount(), 56);
    EXPECT_EQ(m_common.SendConfigFile(7), -1);
    EXPECT_TRUE(agent.awaitLog("put *\\Util\\servers.cfg"));
    EXPECT_EQ(agent.log().find("put *\\ADS"), std::string::npos);
}

TEST_F(ConfigFiles, ALostConnectionShowsInTheState) {
    FakeAgent agent;
    login(agent);
    agent.stop();
    m_losses.await(1);
    EXPECT_EQ(m_common.GetAllConfig(), -1);
    EXPECT_EQ(m_common.GetState(), COptCommon::kFailed);
}

// Without numbers, an answer that comes when it is no longer waited for can't be told from others.
TEST_F(ConfigFiles, ALateAnswerLandsUnderNoOtherName) {
    FakeAgent agent({"--silent", "--no-numbers", "--slow", "DMS.conf=4"});
    m_client->SetPatience(std::chrono::seconds(3));
    login(agent);
    ASSERT_EQ(m_common.GetAllConfig(), 0);
    awaitDownload();
    for (int id = 0; id < m_common.GetFileCount(); ++id) {
        const std::string copy = read(localFile(id));
        EXPECT_TRUE(copy.empty() || copy == agent.read(serverFile(id))) << id;
    }
    EXPECT_THAT(m_losses.now(), testing::IsEmpty());
}

// Behind a missing file, such numbers are those of the requests before.
TEST_F(ConfigFiles, AnAgentThatCountsItsAnswersIsRefused) {
    FakeAgent agent({"--silent", "--count-answers"});
    std::filesystem::remove(agent.root() + "/" + serverFile(20));
    m_client->SetPatience(std::chrono::seconds(1));
    login(agent);
    ASSERT_EQ(m_common.GetAllConfig(), 0);
    EXPECT_EQ(awaitDownload(), COptCommon::kFailed);
}

TEST_F(ConfigFiles, TheAgentDecidesOnTheLogin) {
    const std::string settings = windows::programFolder() + "/clientConfig.ini";
    std::filesystem::remove(settings);
    struct {
        const char *ours, *theirs, *loss;
    } cases[] = {{nullptr, "VexaTorn", "network"},
                 {"other", "VexaTorn", "refused"},
                 {"other", "other", "network"}};
    for (const auto& c : cases) {
        if (c.ours) windows::ProfileFile(settings).write("HeartBeat", "Password", c.ours);
        FakeAgent agent({"--password", c.theirs});
        size_t losses = m_losses.now().size();
        login(agent);
        bool accepted = c.loss == std::string("network");
        if (accepted) {
            m_common.GetConfigFile(0);
            awaitDownload();  // the login was answered before
            EXPECT_TRUE(m_heartBeat.IsAccepted());
            agent.stop();
        }
        EXPECT_EQ(m_losses.await(losses + 1).back(), c.loss);
        EXPECT_EQ(m_heartBeat.IsAccepted(), accepted);
    }
    std::filesystem::remove(settings);
}

// The requests of the download fail behind the refusal, while that is still on its way.
TEST_F(ConfigFiles, ARefusalIsHeardBeforeTheEndOfTheConnection) {
    FakeAgent agent({"--refuse", "--hang-up"});
    for (size_t round = 1; round <= 50; ++round) {
        login(agent);
        m_common.GetAllConfig();
        ASSERT_EQ(m_losses.await(round).back(), "refused") << "round " << round;
    }
}

TEST_F(ConfigFiles, StartsAndStopsTheServersPrograms) {
    FakeAgent agent;
    login(agent);
    EXPECT_EQ(m_common.RestartServer(), 0);
    EXPECT_TRUE(agent.awaitLog("run /PLX/Util/shutdown.sh  &\nrun /PLX/Util/startup.sh  &\n"));
}

}  // namespace
