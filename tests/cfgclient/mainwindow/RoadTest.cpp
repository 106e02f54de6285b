#include <filesystem>

#include "platform/windows/Paths.h"
#include "tests/cfgclient/mainwindow/MainWindowTest.h"

namespace fs = std::filesystem;

namespace {

constexpr char kSaved[] =
    "Notice: This change will take effect after the service program is restarted";

// What an installer does: log in, edit, save. The program's folder stands in the platform's.
class Road : public MainWindowTest {
  protected:
    Road() {
        fs::remove_all(m_resources);
        fs::create_directories(m_resources);
    }

    void logInAndOpen() {
        m_window.reset();
        openLogin();
        m_agent = std::make_unique<FakeAgent>(std::vector<std::string>{"--all-addresses"});
        ASSERT_EQ(logIn(m_agent->port()), 1);
        open();
        for (const char* edit : {"m_editSGSLocalPath", "m_editQrtFtsLocalPath"})
            find<QLineEdit>(edit)->setText(m_resources.c_str());
    }

    const fs::path m_platform = fs::path(GetModulePath()).parent_path();
    const fs::path m_resources = m_platform / "Resource";
    std::unique_ptr<FakeAgent> m_agent;
    ShownMessages m_messages;
};

TEST_F(Road, ChangesOnEveryLivePageReachTheServer) {
    for (const char* script : {"runAX", "setting_INI"}) {
        fs::remove(m_platform / script);
        windows::writeFileWhole((m_platform / script).string() + ".bat",
                                std::string("echo ran> ") + script + "\r\n");
    }
    logInAndOpen();
    const struct {
        const char *page, *edit, *text, *file, *line;
    } changes[] = {
        {"m_radioButtonSGSConfig", "m_editSGSInnerIp", "10.1.1.1",
         "J-SGS/properties/sgs.properties", "reportInnerIp=10.1.1.1\n"},
        {"m_radioButtonQrtDMSConfig", "m_editQrtDmsDevIp", "10.1.1.2", "DMS-M/conf/DMS.xml",
         "<DevReportIP>10.1.1.2</DevReportIP>"},
        {"m_radioButtonQrtWebConfig", "m_editQrtDelPath", "http://10.1.1.3/删除",
         "tomcat/webapps/mps/WEB-INF/config/basic.properties",
         "FILE_DELETE_PATH=http://10.1.1.3/\\u5220\\u9664\n"},
        {"m_radioButtonQrtWebConfig", "m_editQrtServerPath", "D:\\pics\\",
         "tomcat/webapps/mps/WEB-INF/config/basic.properties", "FILE_SERVER_PATH=D:/pics/\n"},
        {"m_radioButtonQrtFTSConfig", "m_editQrtFTSIp", "10.1.1.4", "FTS/properties/fts.properties",
         "reportIp=10.1.1.4\n"},
    };
    for (const auto& change : changes) {
        press(change.page);
        type(change.edit, change.text);
    }
    press("m_pushButtonSave");

    EXPECT_EQ(m_messages.take(), kSaved);
    EXPECT_FALSE(m_window->isVisible());
    for (const auto& change : changes)
        EXPECT_NE(m_agent->read(change.file).find(change.line), std::string::npos)
            << m_agent->read(change.file);
    EXPECT_NE(m_agent->read("runAX.bat").find("\\Zezuza.exe\" -d"), std::string::npos);
    for (const char* script : {"runAX", "setting_INI"})
        await([&] { return fs::exists(m_platform / script); });
}

TEST_F(Road, GoesOnAfterALostConnectionAndAFailedSave) {
    logInAndOpen();
    m_agent->stop();
    await([&] { return !m_window->isVisible(); });
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: PLX net cut down");

    logInAndOpen();
    m_notifier.SetReceiver(nullptr);  // else the window closes
    m_agent->stop();
    type("m_editSGSIp", "10.2.2.2");
    press("m_pushButtonSave");
    EXPECT_EQ(m_messages.take(), "Notice: Save config error,please check the net or config files");
    EXPECT_TRUE(m_window->isVisible());

    logInAndOpen();
    type("m_editSGSIp", "10.2.2.3");
    press("m_pushButtonSave");
    EXPECT_EQ(m_messages.take(), kSaved);
    EXPECT_NE(m_agent->read("J-SGS/properties/sgs.properties").find("reportIp=10.2.2.3\n"),
              std::string::npos);
}

TEST_F(Road, SendsNothingWhenAFolderOrFileIsAmiss) {
    logInAndOpen();
    type("m_editSGSIp", "10.3.3.3");
    fs::remove_all(m_resources);
    press("m_pushButtonSave");
    EXPECT_EQ(m_messages.take(), "Notice: SGSConfig:local.root.path does not exist!");
    type("m_editSGSLocalPath", m_platform.c_str());
    press("m_pushButtonSave");
    EXPECT_EQ(m_messages.take(), "Notice: FTSConfig:local.root.path does not exist!");

    press("m_radioButtonQrtFTSConfig");
    type("m_editQrtFtsLocalPath", m_platform.c_str());
    fs::path mirrored;
    for (const auto& file : fs::recursive_directory_iterator(GetModulePath()))
        if (file.path().filename() == "fts.properties") mirrored = file.path();
    fs::remove(mirrored);
    fs::create_directory(mirrored);  // so it can't be written
    press("m_pushButtonSave");
    EXPECT_EQ(m_messages.take(), "Notice: Save config error,please check the net or config files");
    fs::remove(mirrored);
    EXPECT_EQ(m_agent->log().find("put"), std::string::npos);
}

}  // namespace
