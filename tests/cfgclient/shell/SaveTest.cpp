#include <fstream>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/FileCatalogue.h"
#include "tests/support/Client.h"
#include "tests/support/ShownMessages.h"

using zunp_client::CDataCenter;

namespace {

int save() {
    QWaitDialog progress;
    progress.StartSaveConfig();
    return progress.exec();
}

TEST_F(ClientTest, SavesAgainAfterAFailedSaveAndANewLogin) {
    auto agent = std::make_unique<FakeAgent>(std::vector<std::string>{"--all-addresses"});
    ASSERT_EQ(logIn(agent->port()), 1);
    CDataCenter::Instance()->GetCmsConfig()->SetValue(1, "4711");
    CDataCenter::Instance()->GetCmsConfig()->Save();
    EXPECT_EQ(save(), 1);
    EXPECT_NE(agent->read("CMS/CMS.xml").find("4711"), std::string::npos);

    ShownMessages messages;
    agent->stop();
    EXPECT_EQ(save(), 0);
    EXPECT_TRUE(
        messages.take().contains("Notice: Save config error,please check the net or config files"));

    agent = std::make_unique<FakeAgent>(std::vector<std::string>{"--all-addresses"});
    openLogin();
    ASSERT_EQ(logIn(agent->port()), 1);
    EXPECT_EQ(save(), 1);
    EXPECT_EQ(messages.take(), "");
}

TEST_F(ClientTest, TellsWhichFilesTheAgentDidNotAnswer) {
    auto agent = std::make_unique<FakeAgent>(
        std::vector<std::string>{"--all-addresses", "--freeze-after", "54"});
    ASSERT_EQ(logIn(agent->port()), 1);
    ShownMessages messages;
    EXPECT_EQ(save(), 0);
    const QString told = messages.take();
    EXPECT_TRUE(told.startsWith("Notice: The server has not confirmed these files"))
        << qPrintable(told);
    EXPECT_TRUE(
        told.endsWith("\nDMS-M\\conf\\DMS.xml\ntomcat\\webapps\\mps\\WEB-INF\\config\\"
                      "basic.properties\nUtil\\servers.cfg"))
        << qPrintable(told);
}

TEST_F(ClientTest, ALostConfirmationSpoilsNoOtherSave) {
    for (bool numbered : {true, false}) {
        FakeAgent agent({"--all-addresses", "--lose-confirmation", "2",
                         numbered ? "--lose-confirmation=2" : "--no-numbers"});
        openLogin();
        ASSERT_EQ(logIn(agent.port()), 1);
        ShownMessages messages;
        EXPECT_EQ(save(), 0);
        const QStringList told = messages.take().split('\n');
        EXPECT_TRUE(told.contains("DMS\\DMS.conf"));
        EXPECT_EQ(told.size(), numbered ? 2 : 57) << "any file may be the one";
        EXPECT_EQ(save(), 1);
        EXPECT_EQ(messages.take(), "");
    }
}

TEST_F(ClientTest, AnAgentThatConfirmsNothingGetsEverySaveWhole) {
    FakeAgent agent({"--all-addresses", "--no-confirmation"});
    ASSERT_EQ(logIn(agent.port()), 1);
    ShownMessages messages;
    for (const char* number : {"4711", "4712"}) {
        CDataCenter::Instance()->GetCmsConfig()->SetValue(1, number);
        CDataCenter::Instance()->GetCmsConfig()->Save();
        EXPECT_EQ(save(), 1);
        EXPECT_EQ(messages.take(),
                  "Notice: All files were sent, but this server doesn't confirm that it has stored "
                  "them.");
        EXPECT_NE(agent.read("CMS/CMS.xml").find(number), std::string::npos);
        EXPECT_TRUE(agent.log().ends_with("closed: the connection ended\n"));
    }
}

TEST_F(ClientTest, AnAgentThatConfirmsNothingMayKeepTheConnection) {
    FakeAgent agent({"--all-addresses", "--no-confirmation", "--leave-time", "1000"});
    ASSERT_EQ(logIn(agent.port()), 1);
    ShownMessages messages;
    EXPECT_EQ(save(), 1);
    EXPECT_TRUE(messages.take().startsWith("Notice: All files were sent"));
}

// As behind a link that has gone dead, or while the agent still holds another client's.
TEST_F(ClientTest, AnAgentThatStopsAtTheFirstFileConfirmsNoSave) {
    FakeAgent agent({"--all-addresses", "--freeze-after", "1"});
    ASSERT_EQ(logIn(agent.port()), 1);
    ShownMessages messages;
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_EQ(save(), 0);
        const QString told = messages.take();
        EXPECT_TRUE(told.startsWith("Notice: The server has not confirmed these files"))
            << qPrintable(told);
    }
}

// Such a save ends the connection, and whatever comes next needs a new one.
TEST_F(ClientTest, DisksCanBeFormattedBehindAnUnconfirmedSave) {
    std::vector<std::string> options{"--all-addresses", "--no-confirmation", "--format-step",
                                     "100"};
    FakeAgent agent(options);
    ASSERT_EQ(logIn(agent.port()), 1);
    ShownMessages messages;
    EXPECT_EQ(save(), 1);
    auto format = [] {
        QWaitDialog progress;
        progress.SetFormatDisk("Disk1");
        progress.StartFormatDisk();
        return progress.exec();
    };
    agent.stop();
    EXPECT_EQ(format(), 0);
    options.insert(options.end(), {"--port", std::to_string(agent.port())});
    FakeAgent again(options);
    EXPECT_EQ(format(), 1);
}

TEST_F(ClientTest, TellsWhichFilesTheAgentRefused) {
    FakeAgent agent({"--all-addresses", "--reject", "Failed: disk full"});
    std::filesystem::remove_all(agent.root() + "/CMS");
    ASSERT_EQ(logIn(agent.port()), 1);
    // Somebody fills in settings of a module that the server doesn't have.
    std::ofstream("opt/PLX/CMS/CMS.xml") << "<CMS/>";
    ShownMessages messages;
    EXPECT_EQ(save(), 0);
    const QStringList told = messages.take().split('\n');
    EXPECT_EQ(told.size(), 56);  // the text and all other files
    EXPECT_TRUE(told.contains("DMS\\DMS.conf (Failed: disk full)"));
    EXPECT_FALSE(told.contains("CMS\\CMS.xml (Failed: disk full)"));
}

// A save that changes nothing leaves no new files on the server.
TEST_F(ClientTest, FilesThatTheServerLacksAreNotSentEmpty) {
    FakeAgent agent(std::vector<std::string>{"--all-addresses"});
    std::filesystem::remove(agent.root() + "/PTS/Recog0.ini");
    ASSERT_EQ(logIn(agent.port()), 1);
    EXPECT_EQ(save(), 1);
    EXPECT_FALSE(std::filesystem::exists(agent.root() + "/PTS/Recog0.ini"));
}

// But for the files that the client makes. The next server may have them all.
TEST_F(ClientTest, WhatTheServerLacksTakesNoValues) {
    auto* documents = CDataCenter::Instance();
    const struct {
        const char* file;
        zunp_client::QDATAXmlBase* document;
        bool isMade;
    } files[] = {{"J-SGS/properties/sgs.properties", documents->GetSGSConfig(), false},
                 {"DMS-M/conf/DMS.xml", documents->GetQrtDmsConfig(), false},
                 {"PTS/Recog0.ini", documents->GetRecogConfig(), true}};
    for (bool isLacking : {true, false}) {
        FakeAgent agent({"--all-addresses"});
        if (isLacking)
            for (const auto& file : files) std::filesystem::remove(agent.root() + "/" + file.file);
        openLogin();
        ASSERT_EQ(logIn(agent.port()), 1);
        for (const auto& file : files) file.document->EnterValue(1, "10.4.7.11");
        EXPECT_TRUE(opt_net::SaveAllDocuments());
        EXPECT_EQ(save(), 1);
        for (const auto& file : files) {
            const bool isStored = agent.read(file.file).find("10.4.7.11") != std::string::npos;
            EXPECT_EQ(isStored, file.isMade || !isLacking) << file.file;
            EXPECT_EQ(file.document->CanStore(1), isStored) << file.file;
        }
    }
}

TEST_F(ClientTest, HeartbeatsFallBetweenTheFilesOfAnUpload) {
    FakeAgent agent({"--all-addresses"});
    ASSERT_EQ(logIn(agent.port()), 1);
    const size_t before = agent.log().size();
    QTimer often;
    QObject::connect(&often, &QTimer::timeout, [] {
        QMetaObject::invokeMethod(QGetFileThread::Instance(), "HeartBeatTimer");
    });
    often.start(5);
    int percent = 0;
    QWaitDialog progress;
    QObject::connect(QGetFileThread::Instance(), &QGetFileThread::ProgressSignal, &progress,
                     [&percent](int sent) { percent = sent; });
    progress.StartSaveConfig();
    await([&percent] { return percent == 100; });
    const std::string log = agent.log().substr(before);
    EXPECT_EQ(log.find("error"), log.npos) << log;
    EXPECT_LT(log.find("login accepted"), log.rfind("put "));
}

// The upload goes on behind a dialog that was left; its end is not the next one's.
TEST_F(ClientTest, ADialogHearsOfItsOwnOperationOnly) {
    FakeAgent agent({"--all-addresses"});
    ASSERT_EQ(logIn(agent.port()), 1);
    QWaitDialog left;
    whenOpen<QWaitDialog>([](QWaitDialog& dialog) { dialog.reject(); });
    left.StartSaveConfig();
    EXPECT_EQ(left.exec(), 0);

    QWaitDialog next;
    next.SetFormatDisk("Disk1 & more");  // refused, nothing is sent
    next.StartFormatDisk();
    EXPECT_EQ(next.exec(), 0);
    EXPECT_EQ(agent.log().find("run "), std::string::npos);
}

}  // namespace
