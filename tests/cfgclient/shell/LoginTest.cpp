#include <QComboBox>
#include <QPushButton>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fstream>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "platform/windows/Paths.h"
#include "tests/support/Client.h"
#include "tests/support/ShownMessages.h"

using zunp_client::CDataCenter;

namespace {

const std::vector<std::string> kReachable = {"--all-addresses"};

class Login : public ClientTest {
  protected:
    QString address() { return m_login->findChild<QComboBox*>("m_comboBoxIP")->currentText(); }
    bool canLogIn() { return m_login->findChild<QPushButton*>("pushButton_Login")->isEnabled(); }
};

TEST_F(Login, FetchesTheConfigurationAndSetsTheReportAddress) {
    FakeAgent agent(kReachable);
    ASSERT_EQ(logIn(agent.port()), 1);

    std::string mirrored;
    windows::readFileWhole(GetModulePath() + R"(\opt\PLX\PTS\PicService\MapDisk.bat)", mirrored);
    EXPECT_EQ(mirrored, agent.read("PTS/PicService/MapDisk.bat"));
    std::string reported;
    CDataCenter::Instance()->GetSGSConfig()->GetValue(1, reported);
    EXPECT_NE(reported.find(address().toStdString()), reported.npos) << reported;
    CDataCenter::Instance()->GetLogin()->GetValue(4, reported);
    EXPECT_EQ(reported, std::to_string(agent.port()));
}

TEST_F(Login, ComesBackAfterARefusalAndWorksThen) {
    ShownMessages messages;
    for (const char* manner : {"--refuse", "--hang-up"}) {  // the second one closes at once
        FakeAgent refusing({"--all-addresses", "--refuse", manner});
        EXPECT_EQ(logIn(refusing.port()), -1);
        EXPECT_EQ(
            messages.take(),
            "Cfgdesk Tool: It has another client,now it is exiting,please try it again later!");
    }
    EXPECT_TRUE(canLogIn());
    FakeAgent agent(kReachable);
    EXPECT_EQ(logIn(agent.port()), 1);
    EXPECT_EQ(messages.take(), "");
}

TEST_F(Login, ComesBackWhenNobodyAnswersOrTheUserGivesUp) {
    ShownMessages messages;
    FakeAgent gone(kReachable);
    gone.stop();
    EXPECT_EQ(logIn(gone.port()), -1);

    FakeAgent slow({"--all-addresses", "--delay", "1"});
    whenOpen<QWaitDialog>([&](QWaitDialog& progress) {
        EXPECT_TRUE(slow.awaitLog("login accepted"));
        progress.reject();  // what the Esc key does
    });
    EXPECT_EQ(logIn(slow.port()), -1);

    FakeAgent agent(kReachable);
    EXPECT_EQ(logIn(agent.port()), 1);
    EXPECT_EQ(messages.take(), "");
}

// Agents may send nothing for a file that they don't have, which looks like one that takes long,
// and number their answers or not.
TEST_F(Login, GoesOnWithoutFilesThatTheServerLacks) {
    ShownMessages messages;
    const std::vector<std::string> manners[] = {{"--slow", "DMS.conf=1"},
                                                {"--slow", "DMS.conf=1", "--no-numbers"},
                                                {"--link", "0.3", "--no-numbers"}};
    for (std::vector<std::string> options : manners) {
        const std::string manner = options.back() + " " + options.front();
        options.insert(options.end(), {"--all-addresses", "--silent", "--logins-at-once"});
        FakeAgent agent(options);
        for (const char* file : {"CMS/CMS.xml", "SS/SS.xml", "Util/servers.cfg"}) {
            std::filesystem::remove(agent.root() + "/" + file);
            std::ofstream(std::string("opt/PLX/") + file) << "of another server";
        }
        openLogin();
        QStringList told;
        const auto worker = QGetFileThread::Instance();
        QObject receiver;
        for (auto [signal, module] : {std::pair{&QGetFileThread::accessQrtSGS, "SGS"},
                                      {&QGetFileThread::accessQrtFTS, "FTS"},
                                      {&QGetFileThread::accessQrtDMS, "DMS"}})
            QObject::connect(worker, signal, &receiver, [&told, module] { told << module; });
        ASSERT_EQ(logIn(agent.port()), 1) << manner << " " << qPrintable(messages.take());
        EXPECT_EQ(told.join(' '), "SGS FTS DMS") << manner;
        size_t mirrored = 0;
        for (const opt_net::ConfigFile& file : opt_net::ConfigFileCatalogue()) {
            std::string copy, path = file.serverPath + 2;
            std::ranges::replace(path, '\\', '/');
            ASSERT_TRUE(windows::readFileWhole(GetModulePath() + file.localPath, copy)) << path;
            std::string original;
            const bool exists = windows::readFileWhole(agent.root() + "/" + path, original);
            EXPECT_EQ(copy, exists && original.empty() ? " " : original) << path;
            mirrored += !copy.empty();
        }
        EXPECT_EQ(mirrored, 53u);
    }
}

TEST_F(Login, AnAgentThatServesOneClientPartsFromTheLastLoginFirst) {
    FakeAgent agent({"--all-addresses", "--leave-time", "0.1"});
    ShownMessages messages;
    for (int login = 0; login < 3; ++login) {
        openLogin();
        EXPECT_EQ(logIn(agent.port()), 1);
    }
    EXPECT_EQ(messages.take(), "");
}

TEST_F(Login, TellsWhyItFailed) {
    ShownMessages messages;
    FakeAgent silent({"--all-addresses", "--silent"});
    std::filesystem::remove_all(silent.root());
    std::filesystem::create_directory(silent.root());
    EXPECT_EQ(logIn(silent.port()), -1);
    EXPECT_EQ(messages.take(), "Notice: The server does not answer.");

    FakeAgent agent(kReachable);
    const std::string copy = "opt/PLX/CMS/CMS.xml";
    std::filesystem::remove_all(copy);
    std::filesystem::create_directories(copy);
    EXPECT_EQ(logIn(agent.port()), -1);
    const QString told = messages.take();
    EXPECT_TRUE(told.contains("CMS.xml can't be written: " + QString(strerror(EISDIR))))
        << qPrintable(told);
    std::filesystem::remove(copy);
}

TEST_F(Login, NobodyElseMayReadTheServersFiles) {
    namespace fs = std::filesystem;
    fs::permissions("opt", fs::perms(0755));  // as an older client left it
    openLogin();
    EXPECT_EQ(fs::status("opt").permissions(), fs::perms::owner_all);
    fs::remove_all("opt");
    openLogin();
    EXPECT_EQ(fs::status("opt").permissions(), fs::perms::owner_all);
}

TEST_F(Login, ChecksTheInput) {
    ShownMessages messages;
    auto* addresses = m_login->findChild<QComboBox*>("m_comboBoxIP");
    auto* port = m_login->findChild<QLineEdit*>("m_lineEditPort");
    EXPECT_EQ(port->text(), "9092");
    EXPECT_TRUE(input::matches(input::kIpv4, address()));
    port->clear();
    for (auto [text, message] :
         {std::pair{"10.0.0.1", "Port Can not be Null!"}, {"", "IP Can not be Null!"}}) {
        addresses->addItem(text);
        addresses->setCurrentIndex(addresses->count() - 1);
        m_login->On_Button_Login_Clicked();
        EXPECT_EQ(messages.take(), QString("CfgdeskTool: ") + message);
    }
    port->setText("9092");
    addresses->setItemText(addresses->currentIndex(), "10.0.0.300");
    m_login->On_Button_Login_Clicked();
    EXPECT_EQ(messages.take(), "CfgdeskTool: IP is Error!");
}

}  // namespace
