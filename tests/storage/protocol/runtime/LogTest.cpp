#include "storage/protocol/runtime/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

#include "platform/infra/Log.h"
#include "platform/infra/Time.h"
#include "storage/protocol/runtime/LogWriter.h"
#include "storage/protocol/runtime/PathUtil.h"
#include "tests/support/TempFolder.h"

using namespace Norvale;
using namespace Norvale::ZELK;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr const char* kCurrent = "SDK_log_current.log";

class StorageLogTest : public testing::Test {
  protected:
    ~StorageLogTest() override {
        init({}, true);
        Infra::setLogPrinter({});
    }

    void init(const std::string& dir, bool useInfraLog = false) {
        CLog::instance()->init(dir, "SDK", Infra::logLevelInfo, false, true, 10, 2, 4194304,
                               useInfraLog);
    }
    std::string synced(const TempFolder& in, const std::string& file = kCurrent) {
        CLog::instance()->syncLog();
        return in.read(file);
    }

    TempFolder folder;
};

}  // namespace

TEST_F(StorageLogTest, linesBeginWithThreadDateTimeAndLevel) {
    init(folder.path("a/b"));
    zelkLogInfo("one line of ");
    zelkLogWarn("two %s\n", "pieces");
    zelkLogError("#%d,next\n", -7);
    const std::string text = synced(folder, std::string("a/b/") + kCurrent);
    const std::string front = "\\[TID:[0-9]+\\] [0-9]{4}-[0-9]{2}-[0-9]{2} ";
    const std::string time = "[0-9]{2}:[0-9]{2}:[0-9]{2}\\|";
    EXPECT_THAT(text, testing::ContainsRegex(front + time + "info  one line of " + front +
                                             "two pieces\n" + front + time + "error #-7,next\n"));
    EXPECT_THAT(text, HasSubstr("V1.043.0002.18706 Built in"));
}

TEST_F(StorageLogTest, levelAndLengthLimitWhatIsWritten) {
    init(folder.path());
    setZelkPrintLogLevel(3);
    EXPECT_EQ(zelkLogInfo("hidden\n"), 0);
    EXPECT_GT(zelkLogWarn("shown\n"), 0);
    const int front = zelkLogWarn("\n") - 1;
    EXPECT_EQ(zelkLogWarn("%s", std::string(20000, 'x').c_str()), front + 20000);
    const std::string text = synced(folder);
    EXPECT_THAT(text, Not(HasSubstr("hidden")));
    EXPECT_THAT(text, HasSubstr("shown\n"));
    EXPECT_EQ(std::count(text.begin(), text.end(), 'x'), 8191 - front);
}

TEST_F(StorageLogTest, baseRuntimeLogWritesTheSameFile) {
    init(folder.path(), true);
    EXPECT_GT(zelkLogWarn("%s\n", "100%s sure"), 0);
    Infra::logError("of the runtime\n");
    const std::string text = synced(folder);
    EXPECT_THAT(text, HasSubstr("warn  100%s sure\n"));
    EXPECT_THAT(text, HasSubstr("error of the runtime\n"));
}

TEST_F(StorageLogTest, newDirectoryBeginsWithTheNextLine) {
    init(folder.path("old"));
    zelkLogInfo("first\n");
    init(folder.path("new"));
    zelkLogInfo("second\n");
    EXPECT_THAT(synced(folder, std::string("new/") + kCurrent), HasSubstr("second\n"));
    EXPECT_THAT(folder.read(std::string("old/") + kCurrent), HasSubstr("first\n"));
    EXPECT_THAT(folder.read(std::string("old/") + kCurrent), Not(HasSubstr("second\n")));
}

TEST_F(StorageLogTest, changedSettingsLoseNoLine) {
    CLog& log = *CLog::instance();
    log.init("", "SDK", Infra::logLevelInfo, false, true, 10, 2, 0, false);
    zelkLogInfo("before there was a file\n");
    init(folder.path());
    log.setNoCache(true);
    zelkLogInfo("at once\n");
    EXPECT_THAT(folder.read(kCurrent), HasSubstr("before there was a file\n"));
    EXPECT_THAT(folder.read(kCurrent), HasSubstr("at once\n"));
    log.setNoCache(false);
}

TEST_F(StorageLogTest, threadsLoseAndTearNoLine) {
    init(folder.path());
    constexpr int kThreads = 8, kLines = 2000;  // several caches full
    std::vector<std::thread> threads;
    for (int t = 0; t < kThreads; t++)
        threads.emplace_back([t] {
            for (int i = 0; i < kLines; i++)
                CLog::instance()->logMessage(
                    ("<" + std::to_string(t) + std::string(100, 'a' + t) + ">\n").c_str());
        });
    for (std::thread& thread : threads) thread.join();
    const std::string text = synced(folder);
    for (int t = 0; t < kThreads; t++) {
        const std::string line = "<" + std::to_string(t) + std::string(100, 'a' + t) + ">\n";
        int count = 0;
        for (size_t at = 0; (at = text.find(line, at)) != text.npos; at += line.size()) count++;
        EXPECT_EQ(count, kLines) << t;
    }
}

TEST(LogFileTest, sizeRotationKeepsTheNewestFiles) {
    TempFolder folder;
    LogFile file;
    LogFileSettings settings{.directory = folder.path(),
                             .name = "SDK",
                             .bySize = true,
                             .maxFileBytes = 4,
                             .keepCount = 2};
    file.configure(settings);
    for (const char* text : {"1111", "22", "22", "3333", "4444", "5"}) {
        file.rotate();
        file.write(text);
    }
    EXPECT_EQ(folder.read(kCurrent), "5");
    EXPECT_EQ(folder.read("SDK_log_1.log"), "4444");
    EXPECT_EQ(folder.read("SDK_log_2.log"), "3333");
    EXPECT_FALSE(std::filesystem::exists(folder.path("SDK_log_3.log")));

    settings.keepCount = 0;
    settings.maxFileBytes = 0;
    file.configure(settings);
    file.rotate();
    file.write("6");
    EXPECT_EQ(folder.read(kCurrent), "6");
    EXPECT_EQ(folder.read("SDK_log_1.log"), "4444");
}

TEST(LogFileTest, dayFilesThatAreTooOldGo) {
    TempFolder folder;
    auto day = [&](int ago) {
        char name[64];
        (Infra::CTime::getCurrentTime() - ago * 86400L).format(name, "yyyyMMdd");
        return "SDK_log_" + std::string(name) + ".log";
    };
    for (int ago : {1, 2, 3, 33, 34}) folder.write(day(ago), "old");
    LogFile file;
    file.configure({.directory = folder.path(), .name = "SDK", .keepCount = 3});
    file.write("today");
    EXPECT_EQ(folder.read(day(0)), "today");
    for (int ago : {1, 2, 34}) EXPECT_EQ(folder.read(day(ago)), "old") << ago;
    for (int ago : {3, 33}) EXPECT_FALSE(std::filesystem::exists(folder.path(day(ago)))) << ago;
}

TEST(PathUtilTest, joinsAndRemoves) {
    EXPECT_EQ(path::join("./log/", "/SDK_log_1.log"), "./log/SDK_log_1.log");
    EXPECT_EQ(path::join("a//", "b"), "a//b");
    EXPECT_EQ(strings::remove("abcab", "ab", strings::Prefix), "cab");
    EXPECT_EQ(strings::remove("abcab", "ab", strings::Suffix), "abc");
    EXPECT_EQ(strings::remove("aabbcab", "ab", strings::All), "c");
}
