#include "tools/logarch/Backup.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/windows/ChildProcess.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/TempFolder.h"
#include "tools/logarch/LogFile.h"

namespace {

using namespace std::chrono;
using namespace std::chrono_literals;

TEST(Backup, DatesArchivesByTheDayBefore) {
    BackupItem item{"web", "/logs/", "/bak/"};
    struct {
        year_month_day today;
        const char* archive;
    } cases[] = {
        {2023y / 3 / 1, "/bak/web_2023_02_28.log.7z"},
        {2024y / 3 / 1, "/bak/web_2024_02_29.log.7z"},
        {2024y / 1 / 1, "/bak/web_2023_12_31.log.7z"},
    };
    for (const auto& c : cases) EXPECT_EQ(archiveName(item, c.today), c.archive);
}

// The archiver in a folder with one item, at noon of a day of the test's own.
class BackupTest : public testing::Test {
  protected:
    void SetUp() override {
        std::filesystem::current_path(folder.path());
        std::filesystem::create_directories(folder.path("bak"));
        configure("<CheckInterval>1</CheckInterval>", 1);
    }
    void TearDown() override { std::filesystem::current_path("/"); }

    void configure(const std::string& interval, int items) {
        std::string text = "<Logarch><Common>" + interval +
                           "<ActionInterval>2</ActionInterval><ActionThreshold>5</ActionThreshold>"
                           "</Common><BackupItems>";
        for (int i = 0; i < items; ++i)
            text += "<Item><Tag>web</Tag><LogPath>Logs" + std::string(i ? std::to_string(i) : "") +
                    "</LogPath><BackupPath>" + folder.path("bak") + "\\</BackupPath></Item>";
        folder.write("Logarch.xml", text + "</BackupItems></Logarch>");
    }

    // A log that was last written some days before noon.
    std::string log(const std::string& name, const std::string& text, int daysAgo = 1) {
        std::string path = folder.write(name, text);
        time_t written = system_clock::to_time_t(noon - days(daysAgo));
        timespec times[2] = {{written, 0}, {written, 0}};
        utimensat(AT_FDCWD, path.c_str(), times, 0);
        return path;
    }

    void run(minutes later = 0min) { backup.runCycle(noon + later); }

    static sys_seconds noonToday() {
        time_t now = time(nullptr);
        tm local{};
        localtime_r(&now, &local);
        local.tm_hour = 12;
        local.tm_min = local.tm_sec = 0;
        return floor<seconds>(system_clock::from_time_t(mktime(&local)));
    }

    std::string archive() const {
        time_t yesterday = system_clock::to_time_t(noon - days(1));
        char name[64];
        strftime(name, sizeof name, "bak/web_%Y_%m_%d.log.7z", localtime(&yesterday));
        return folder.path(name);
    }
    // The text of an archived log.
    std::string archived(const std::string& name) const {
        std::string text;
        windows::ChildProcess::run({"/usr/bin/7zz", {"x", "-so", archive(), name}}, &text);
        return text;
    }
    bool exists(const std::string& name) const {
        return std::filesystem::exists(folder.path(name));
    }

    TempFolder folder;
    sys_seconds noon = noonToday();
    std::vector<seconds> pauses;
    CBackup backup{folder.path(), [this](seconds time) { pauses.push_back(time); }};
};

TEST_F(BackupTest, PacksOldLogsAndDeletesThem) {
    std::string text(100'000, 'x');
    log("logs/a \"quoted\" $HOME.log", "first\n");
    log("logs/B.LOG", text, 30);
    log("logs/today.log", "now", 0);
    log("logs/other.txt", "no log");
    folder.write("logs/folder.log/inner.log", "");
    run();
    EXPECT_EQ(archived("a \"quoted\" $HOME.log"), "first\n");
    EXPECT_EQ(archived("B.LOG"), text);
    EXPECT_FALSE(exists("logs/a \"quoted\" $HOME.log") || exists("logs/B.LOG"));
    EXPECT_TRUE(exists("logs/today.log") && exists("logs/other.txt") && exists("logs/folder.log"));

    // A later log joins the archive; one of a name that it holds already waits.
    log("logs/c.log", "third");
    log("logs/B.LOG", "second of that name");
    run(1min);
    EXPECT_EQ(archived("c.log"), "third");
    EXPECT_EQ(archived("B.LOG"), text);
    EXPECT_FALSE(exists("logs/c.log"));
    EXPECT_EQ(folder.read("logs/B.LOG"), "second of that name");
}

TEST_F(BackupTest, TakesNamesAsTheyAre) {
    log("logs/a*.log", "star");
    log("logs/a1.log", "today's", 0);
    log("logs/line\nbreak.log", "first");
    for (int minute = 0; minute < 2; ++minute) run(minutes(minute));
    EXPECT_EQ(archived("a*.log"), "star");
    EXPECT_EQ(archived("a1.log"), "");
    EXPECT_EQ(folder.read("logs/line\nbreak.log"), "first");
}

TEST_F(BackupTest, LeavesALogThatIsOpen) {
    for (int mode : {O_RDONLY, O_WRONLY}) {
        int file = open(log("logs/open.log", "text").c_str(), mode | O_CLOEXEC);
        run(mode == O_RDONLY ? 0min : 1min);
        EXPECT_TRUE(exists("logs/open.log"));
        EXPECT_FALSE(std::filesystem::exists(archive()));
        close(file);
    }
    run(2min);
    EXPECT_FALSE(exists("logs/open.log"));
}

// Only a file's owner may ask the system to hold it; others look who has it open.
TEST_F(BackupTest, SeesWhoHasAnotherUsersLogOpen) {
    if (geteuid() != 0) GTEST_SKIP() << "needs two users";
    constexpr uid_t kOwner = 64011, kArchiver = 64012;
    std::string path = log("a.log", "text");
    std::filesystem::permissions(folder.path(), std::filesystem::perms::all);
    ASSERT_EQ(chown(path.c_str(), kOwner, kOwner), 0);
    auto isUnused = [&] {
        pid_t child = fork();
        if (child == 0) _exit(setuid(kArchiver) == 0 && LogFile(path).isUnused() ? 0 : 1);
        int status = 0;
        waitpid(child, &status, 0);
        return WEXITSTATUS(status) == 0;
    };
    EXPECT_TRUE(isUnused());

    // A process of the owner doesn't let the archiver look; one of its own does.
    for (uid_t user : {kOwner, kArchiver}) {
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        pid_t holder = fork();
        if (holder == 0) {
            bool opened = setuid(user) == 0 && open(path.c_str(), O_RDONLY) >= 0 &&
                          prctl(PR_SET_DUMPABLE, 1) == 0;  // as an ordinary program is
            if (write(ready[1], "x", 1) == 1 && opened) pause();
            _exit(1);
        }
        char signal;
        ASSERT_EQ(read(ready[0], &signal, 1), 1);
        EXPECT_FALSE(isUnused()) << user;
        kill(holder, SIGKILL);
        waitpid(holder, nullptr, 0);
        close(ready[0]);
        close(ready[1]);
    }
    EXPECT_TRUE(isUnused());
}

TEST_F(BackupTest, KeepsALogThatWasWrittenOrNotPacked) {
    // Stand-ins beside the program go before the system's 7-Zip.
    log("logs/a.log", "text");
    writeProgram(folder, "7z", "#!/bin/sh\necho more >> logs/a.log\n");
    run();
    EXPECT_EQ(folder.read("logs/a.log"), "textmore\n");
    log("logs/a.log", "text");
    writeProgram(folder, "7z", "#!/bin/sh\nexit 1\n");
    run(1min);
    EXPECT_EQ(folder.read("logs/a.log"), "text");
    std::filesystem::remove(folder.path("7z"));
    run(2min);
    EXPECT_FALSE(exists("logs/a.log"));
}

TEST_F(BackupTest, KeepsTheArchiveWhilePackingAnew) {
    log("logs/a.log", "first");
    run();
    log("logs/b.log", "second");
    writeProgram(folder, "7z", R"(#!/bin/sh
case $1 in
l) exec /usr/bin/7zz "$@" ;;
esac
for argument; do case $argument in -u!*) echo half > "${argument#-u!}" ;; esac; done
kill -9 $$
)");
    run(1min);
    std::filesystem::remove(folder.path("7z"));
    EXPECT_EQ(archived("a.log"), "first");
    EXPECT_EQ(folder.read("logs/b.log"), "second");

    // What a killed archiver left is in nobody's way.
    folder.write("bak/.logarch-killed/new.7z", "half");
    folder.write("bak/.logarch.lock", "");
    run(2min);
    EXPECT_EQ(archived("a.log") + archived("b.log"), "firstsecond");
    EXPECT_FALSE(exists("logs/b.log"));
    std::filesystem::directory_iterator entry(folder.path("bak"));
    EXPECT_EQ(entry->path(), archive());
    EXPECT_EQ(++entry, std::filesystem::directory_iterator());
}

TEST_F(BackupTest, WaitsForAnotherArchiverInTheFolder) {
    log("logs/a.log", "text");
    int other = open(folder.write("bak/.logarch.lock", "").c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_EQ(flock(other, LOCK_EX), 0);
    run();
    EXPECT_TRUE(exists("logs/a.log"));
    close(other);
    run(1min);
    EXPECT_FALSE(exists("logs/a.log"));
}

// As when the archiver was tried as root, and killed, before its own user runs it.
TEST_F(BackupTest, GoesOnBesideWhatAnotherUsersArchiverLeft) {
    if (geteuid() != 0) GTEST_SKIP() << "needs two users";
    constexpr uid_t kArchiver = 64012;
    const std::string path = log("logs/a.log", "text");
    ASSERT_EQ(chown(path.c_str(), kArchiver, kArchiver), 0);
    for (const char* name : {"", "logs", "bak"})
        std::filesystem::permissions(folder.path(name), std::filesystem::perms::all);
    ASSERT_EQ(chmod(folder.write("bak/.logarch.lock", "").c_str(), 0600), 0);
    pid_t child = fork();
    if (child == 0) {
        if (setuid(kArchiver) == 0) run();
        _exit(0);
    }
    waitpid(child, nullptr, 0);
    EXPECT_EQ(archived("a.log"), "text");
    EXPECT_FALSE(exists("logs/a.log"));
}

// A log that is packed but not deleted would be packed again each day, until the disk is full.
TEST_F(BackupTest, PacksOnlyWhatItMayDelete) {
    if (geteuid() != 0) GTEST_SKIP() << "needs two users";
    constexpr uid_t kOwner = 64011, kArchiver = 64012;
    std::filesystem::permissions(folder.path(), std::filesystem::perms::all);
    struct {
        mode_t logs, archives;
        bool packed;
    } cases[] = {{0755, 0777, false}, {0777, 0777, true}, {0777, 0333, true}};
    for (int i = 0; const auto& c : cases) {
        SCOPED_TRACE(i++);
        const std::string path = log("logs/a.log", "text");
        ASSERT_EQ(chown(path.c_str(), kOwner, kOwner), 0);
        ASSERT_EQ(chmod(folder.path("logs").c_str(), c.logs), 0);
        ASSERT_EQ(chmod(folder.path("bak").c_str(), c.archives), 0);
        pid_t child = fork();
        if (child == 0) {
            if (setuid(kArchiver) == 0) run();
            _exit(0);
        }
        waitpid(child, nullptr, 0);
        EXPECT_EQ(archived("a.log") == "text", c.packed);
        EXPECT_EQ(exists("logs/a.log"), !c.packed);
        std::filesystem::remove(archive());
    }
}

TEST_F(BackupTest, MakesNoArchiveMoreOpenThanItsLogs) {
    struct {
        mode_t log, archive;
    } cases[] = {{0644, 0644}, {0600, 0600}, {0644, 0600}};
    for (int i = 0; const auto& c : cases) {
        std::string path = log("logs/" + std::to_string(i) + ".log", "text");
        ASSERT_EQ(chmod(path.c_str(), c.log), 0);
        run(minutes(i++));
        struct stat status {};
        ASSERT_EQ(stat(archive().c_str(), &status), 0);
        EXPECT_EQ(status.st_mode & 0777, c.archive) << i;
        EXPECT_FALSE(std::filesystem::exists(path));
    }
}

// By a link, somebody who may write beside the logs could have others' logs read and deleted.
TEST_F(BackupTest, FollowsNoStrangersLink) {
    if (geteuid() != 0) GTEST_SKIP() << "needs two users";
    constexpr uid_t kUser = 64011;
    const std::string link = folder.path("logs"), target = folder.path("elsewhere");
    struct {
        uid_t link, target;
        bool followed;
    } cases[] = {{kUser, 0, false}, {kUser, 0, false}, {kUser, kUser, true}, {0, kUser, true}};
    testing::internal::CaptureStderr();
    for (int minute = 0; const auto& c : cases) {
        log("elsewhere/inner/" + std::to_string(minute) + ".log", "text");
        std::filesystem::remove(link);
        std::filesystem::create_symlink("inner/../../elsewhere/inner",
                                        folder.path("elsewhere/way"));
        std::filesystem::create_symlink(target + "/way", link);
        ASSERT_EQ(lchown(link.c_str(), c.link, 0), 0);
        ASSERT_EQ(chown((target + "/inner").c_str(), c.target, 0), 0);
        run(minutes(minute));
        EXPECT_EQ(exists("elsewhere/inner/" + std::to_string(minute) + ".log"), !c.followed);
        std::filesystem::remove_all(target);
        ++minute;
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "The logs in " + link + "/ are left out: the link " + link +
                  " was made by neither root nor its target's owner.\n");
}

// The owner of a log's folder may do that at any moment, also before 7-Zip begins to read.
TEST_F(BackupTest, PacksNoFileThatALogWasSwappedFor) {
    log("logs/a.log", "text");
    log("secret", "secret");
    writeProgram(folder, "7z",
                 "#!/bin/sh\nln -sf ../secret logs/a.log\nexec /usr/bin/7zz \"$@\"\n");
    run();
    EXPECT_EQ(archived("a.log"), "text");
    EXPECT_TRUE(std::filesystem::is_symlink(folder.path("logs/a.log")));
    run(1min);
    EXPECT_EQ(archived("a.log"), "text");
}

TEST_F(BackupTest, PausesAndRepeatsAsConfigured) {
    configure("<CheckInterval>0</CheckInterval>", 2);
    for (int i = 0; i < 12; ++i) log("logs/" + std::to_string(i) + ".log", "", 0);
    for (int i = 0; i < 3; ++i) log("logs1/" + std::to_string(i) + ".log", "", 0);
    run();
    EXPECT_EQ(pauses, std::vector<seconds>(3, 2s));
    log("logs/late.log", "");
    run(4min);
    EXPECT_TRUE(exists("logs/late.log"));
    run(5min);
    EXPECT_FALSE(exists("logs/late.log"));
}

TEST_F(BackupTest, DoesNothingWithoutACompleteConfiguration) {
    configure("<CheckInterval></CheckInterval>", 1);
    log("logs/a.log", "text");
    run();
    EXPECT_TRUE(exists("logs/a.log"));
    configure("<CheckInterval>1</CheckInterval>", 1);
    run(5min);
    EXPECT_FALSE(exists("logs/a.log"));
}

TEST_F(BackupTest, SaysOnceWhereAConfigurationIsMissing) {
    std::filesystem::remove(folder.path("Logarch.xml"));
    testing::internal::CaptureStderr();
    backup.checkSetUp();
    run();
    run(5min);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "There is no " + folder.path("Logarch.xml") +
                  ", so nothing is archived. See Logarch.xml.sample.\n");

    std::filesystem::copy_file(SAMPLE_CONFIG, folder.path("Logarch.xml"));
    CBackupConfig config(folder.path());
    EXPECT_TRUE(config.LoadConfig());
    ASSERT_EQ(config.items().size(), 1u);
    EXPECT_EQ(config.items()[0].backupPath, "/var/backups/logs/");
}

TEST_F(BackupTest, SaysOnceThatThereIsNo7Zip) {
    const std::string places = getenv("PATH");
    setenv("PATH", folder.path().c_str(), 1);
    log("logs/a.log", "text");
    testing::internal::CaptureStderr();
    backup.checkSetUp();
    run();
    run(5min);
    setenv("PATH", places.c_str(), 1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "There is no 7-Zip, so nothing is archived. Install the package 7zip.\n");
    EXPECT_TRUE(exists("logs/a.log"));
}

}  // namespace
