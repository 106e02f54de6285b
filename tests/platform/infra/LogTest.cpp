#include "platform/infra/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <cerrno>
#include <thread>

#include "platform/infra/LogC.h"
#include "tests/support/LogCapture.h"

namespace Norvale::Infra {
namespace {

using testing::EndsWith;
using testing::MatchesRegex;
using testing::StartsWith;

TEST(Log, PutsTimeLibraryAndLevelInFrontOfALine) {
    LogCapture log;
    EXPECT_EQ(logWarn("x\n"), 8);
    EXPECT_EQ(logLibName(logLevelWarn, "twenty characters ab", "%d\n", 5), 26);
    EXPECT_EQ(::logLibName(logLevelError, "", "%s", "a"), 10);
    EXPECT_EQ(logError("b\n"), 2);
    EXPECT_EQ(log.take(), "warn  x\n[twenty character] warn 5\n[] error ab\n");

    EXPECT_EQ(logInfo("x\n"), 0);
    EXPECT_EQ(logLibName(0, "a", "x\n") + logLibName(7, "a", "x\n"), 0);
    setPrintOptions({.noTimeStamp = false, .noColor = true, .noLibName = true, .noLevelTag = true});
    logLibName(logLevelWarn, "a", "x\n");
    EXPECT_THAT(log.take(), MatchesRegex("[0-9][0-9]:[0-9][0-9]:[0-9][0-9]\\|x\n"));
}

TEST(Log, ColoursStandardOutput) {
    testing::internal::CaptureStdout();
    logWarn("x\n");
    setPrintOptions({.noTimeStamp = true, .noColor = true});
    logWarn("y\n");
    setPrintOptions({});
    fflush(stdout);
    std::string text = testing::internal::GetCapturedStdout();
    EXPECT_THAT(text, StartsWith("\033[33;40m"));
    EXPECT_THAT(text, EndsWith("|warn  x\n\033[0mwarn  y\n"));
}

TEST(Log, CutsALongLineAndStartsANewOne) {
    LogCapture log;
    EXPECT_GT(logWarn("%s\n", std::string(10000, 'a').c_str()), 8191);
    EXPECT_EQ(log.take().size(), 8190u);
    logWarn("x\n");
    EXPECT_EQ(log.take(), "warn  x\n");
}

TEST(Log, DumpsBytesInRows) {
    LogCapture log(logLevelTrace);
    setPrintOptions({.noTimeStamp = true, .noColor = true, .noLibName = true, .noLevelTag = true});
    dumpHex("0123456789abcdef\x01z{\xff", 20);
    EXPECT_THAT(log.take(),
                MatchesRegex("0x[0-9a-f]+: 30 31 32 33 34 35 36 37 38 39 61 62 63 64 65 66   "
                             "0123456789abcdef\n\n0x[0-9a-f]+: 01 7a 7b ff   \\.z\\.\\.\n"));
}

std::atomic<int> s_hooked{0};
bool countPiece(const char*) {
    s_hooked++;
    return true;
}
// Logs and changes the hooks while it is called itself.
bool logAgain(const char* piece) {
    if (std::string_view(piece).find("outer") == std::string_view::npos) return false;
    detachPrint(logAgain);
    logWarn("inner\n");
    return false;
}

TEST(Log, HooksGetEveryPieceAndMayLog) {
    LogCapture log;
    EXPECT_TRUE(attachPrint(countPiece));
    EXPECT_FALSE(attachPrint(countPiece));
    EXPECT_TRUE(attachPrint(logAgain));
    logWarn("outer\n");
    EXPECT_EQ(s_hooked, 2);
    EXPECT_TRUE(detachPrint(countPiece));
    EXPECT_FALSE(detachPrint(countPiece));
    EXPECT_FALSE(detachPrint(logAgain));
    EXPECT_TRUE(log.has("inner\n"));
}

// Callers log a failed call and then act on its error number.
TEST(Log, LeavesTheErrorNumberAlone) {
    setLogPrinter(+[](const char*) { errno = ENOTTY; });
    errno = EMFILE;
    logError("socket failed\n");
    EXPECT_EQ(errno, EMFILE);
    setLogPrinter({});
}

TEST(Log, SettingsChangeWhileOthersPrint) {
    LogCapture log;
    std::atomic<bool> done{false};
    std::thread printing([&] {
        while (!done) logWarn("x\n");
    });
    for (int i = 0; i < 500; i++) {
        attachPrint(countPiece);
        setPrintLogLevel(i % 6);
        setPrintOptions({.noTimeStamp = i % 2 == 0, .noColor = true});
        detachPrint(countPiece);
    }
    done = true;
    printing.join();
}

}  // namespace
}  // namespace Norvale::Infra
