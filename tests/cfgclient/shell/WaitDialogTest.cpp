#include "cfgclient/shell/WaitDialog.h"

#include <QLabel>
#include <QProgressBar>

#include "platform/windows/Paths.h"
#include "tests/support/Client.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/ShownMessages.h"
#include "tests/support/TempFolder.h"

namespace {

struct WaitDialog : testing::Test {
    ~WaitDialog() override {
        progress.reset();
        QGetFileThread::DestroyInstance();
    }
    std::unique_ptr<QWaitDialog> progress = std::make_unique<QWaitDialog>();
    QProgressBar* bar = progress->findChild<QProgressBar*>("m_progressBar");
    QLabel* label = progress->findChild<QLabel*>("m_labelInfo");
};

TEST_F(WaitDialog, ProgressOnlyGrowsAndItsEndClosesTheDialog) {
    progress->ResetProgress();
    for (auto [reported, shown] : {std::pair{30, 30}, {20, 30}, {50, 50}}) {
        progress->On_ProgressSignal(reported);
        EXPECT_EQ(bar->value(), shown);
    }
    whenOpen<QWaitDialog>([](QWaitDialog& dialog) { dialog.On_ProgressSignal(100); });
    EXPECT_EQ(progress->exec(), 1);
    EXPECT_TRUE(label->text().startsWith("Save Config!"));
}

TEST_F(WaitDialog, ModulesMoveTheBarRoundAndRound) {
    QList<int> values;
    for (int i = 0; i < 12; ++i) {
        progress->On_AccessCMS();
        values << bar->value();
    }
    EXPECT_EQ(values, (QList<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 10, 1}));
    EXPECT_EQ(label->text(), "Access CMS!");
    progress->On_AccessAll();  // it is no login
    EXPECT_EQ(label->text(), "Access CMS!");
}

TEST_F(WaitDialog, ScriptsRunInTheirFoldersTheLastOneFirst) {
    std::string program = GetModulePath();
    std::string platform = program.substr(0, windows::lastSeparator(program));
    TempFolder folder;
    std::filesystem::create_directories(platform + "/scripts");
    writeProgram(folder, "first", recorderScript(folder.path("record")));
    for (const char* name : {"/one", "/scripts/two"})
        std::filesystem::copy_file(folder.path("first"), platform + name,
                                   std::filesystem::copy_options::overwrite_existing);
    progress->AddScript("\\one");
    progress->AddScript("\\missing");
    progress->AddScript("\\scripts\\two");
    progress->RunScripts(true);
    std::string name = platform.substr(windows::lastSeparator(platform) + 1);
    EXPECT_EQ(folder.read("record"), "scripts <>\n" + name + " <>\n");
}

}  // namespace
