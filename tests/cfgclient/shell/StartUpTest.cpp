#include "cfgclient/shell/StartUp.h"

#include <QTranslator>

#include "platform/windows/RegistryStore.h"
#include "tests/support/Client.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/ShownMessages.h"
#include "tests/support/TempFolder.h"

using namespace windows;

namespace {

TEST(Language, IsEnglishForItsNumberOnly) {
    TempFolder folder;
    setenv("REGISTRY_FOLDER", folder.path().c_str(), 1);
    constexpr char kKey[] = R"(Control Panel\Desktop\ResourceLocale)";
    RegistryStore registry;
    EXPECT_EQ(ReadUiLanguage(), 0);
    registry.createKey(RegistryRoot::CurrentUser, kKey);
    for (auto [value, language] : {std::pair{RegistryValue::text("1033"), 1033},
                                   {RegistryValue::text("2052"), 2052},
                                   {RegistryValue::text("abc"), 0},
                                   {RegistryValue::number(1033), 0}}) {
        registry.write(RegistryRoot::CurrentUser, kKey, "VOTALanguageType", value);
        EXPECT_EQ(ReadUiLanguage(), language);
    }
    EXPECT_TRUE(translationFolder(1033).endsWith("/Language_zh/Eng/"));
    EXPECT_TRUE(translationFolder(0).endsWith("/Language_zh/Chn/"));
    unsetenv("REGISTRY_FOLDER");
}

TEST(Translators, OfSubFoldersComeFirst) {
    const std::string built = GetModulePath() + "/Language_zh/";
    TempFolder folder;
    std::filesystem::create_directory(folder.path("z"));
    std::filesystem::copy_file(built + "Chn/shell.qm", folder.path("z/a.qm"));
    std::filesystem::copy_file(built + "Eng/shell.qm", folder.path("b.qm"));
    std::filesystem::copy_file(built + "Chn/shell.qm", folder.path("c.QM"));
    LoadTranslators(QString::fromStdString(folder.path()));
    EXPECT_EQ(QLoginDialog::tr("Port is Error!"), "The port is not correct.");
    EXPECT_EQ(QLoginDialog::tr("Login"), "登录");  // which the other one lacks
    qDeleteAll(qApp->findChildren<QTranslator*>());
}

TEST(LocalAgent, IsStartedBesideTheProgramsFolder) {
    TempFolder folder;
    ShownMessages messages;
    startLocalAgent(folder.path("Client"));
    EXPECT_EQ(messages.take(), "Notice: Can not find the server,please start the server!");

    mkfifo(folder.path("record").c_str(), 0600);
    std::filesystem::create_directory(folder.path("CfgdeskServer"));
    writeProgram(folder, "CfgdeskServer/CfgdeskServer", recorderScript(folder.path("record")));
    startLocalAgent(folder.path("Client"));
    EXPECT_EQ(folder.read("record"), "CfgdeskServer <>\n");  // waits for the writer
    EXPECT_EQ(messages.take(), "");
}

}  // namespace
