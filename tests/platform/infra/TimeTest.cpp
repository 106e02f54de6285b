#include "platform/infra/Time.h"

#include <gtest/gtest.h>
#include <sys/time.h>

#include <ctime>
#include <filesystem>

#include "platform/infra/LastError.h"
#include "platform/infra/Version.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempFolder.h"

// In place of the C library's: tests never set the clock of their machine.
static timeval s_clockSetTo;
static int s_setClockResult = 0;
extern "C" int settimeofday(const timeval* time, const struct timezone*) noexcept {
    s_clockSetTo = *time;
    return s_setClockResult;
}

namespace Norvale::Infra {
namespace {

std::string text(const CTime& time, const char* format = "yyyy-MM-dd HH:mm:ss", int mask = 7) {
    char buffer[100];
    time.format(buffer, format, mask);
    return buffer;
}

TEST(Time, ClampsWhatIsOutOfRange) {
    struct {
        CTime time;
        const char* text;
        int wday;
    } cases[] = {
        {{2016, 2, 30, 25, 61, -1}, "2016-02-28 23:59:59", 0},
        {{2016, 2, 29, 0, 0, 0}, "2016-02-29 00:00:00", 1},
        {{2015, 2, 29, 0, 0, 0}, "2015-02-28 00:00:00", 6},
        {{1960, 0, 5, 10, 0, 0}, "1970-01-05 10:00:00", 1},
        {CTime::minTime, "2000-01-01 00:00:00", 6},
        {CTime::maxTime, "2038-01-01 00:00:00", 5},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(text(c.time), c.text);
        EXPECT_EQ(c.time.wday, c.wday);
    }
}

// The C library's calendar is the judge.
TEST(Time, AgreesWithTheCalendarOnEveryDay) {
    for (time_t seconds = 0; seconds < 2145916800; seconds += 86400 - 7) {
        tm expected{};
        gmtime_r(&seconds, &expected);
        CTime time;
        seconds_to_time(seconds, time);
        ASSERT_EQ(time_to_seconds(time), static_cast<unsigned long>(seconds));
        ASSERT_EQ(time, CTime(expected.tm_year + 1900, expected.tm_mon + 1, expected.tm_mday,
                              expected.tm_hour, expected.tm_min, expected.tm_sec));
        ASSERT_EQ(time.wday, expected.tm_wday);
    }
    const CTime begin(1970, 1, 1, 0, 0, 10);
    EXPECT_EQ(text(begin - 11), "1970-01-01 00:00:00");
    EXPECT_EQ(begin + 86400 - begin, 86400);
    EXPECT_LT(begin, begin + 1);
}

TEST(Time, FormatsByTheMaskOrTheGlobalSettings) {
    const CTime morning(2015, 9, 7, 8, 5, 3), evening(2015, 9, 7, 20, 5, 3);
    struct {
        CTime time;
        const char* format;
        int mask;
        const char* text;
    } cases[] = {
        {morning, "yyyy-MM-dd HH:mm:ss", 0, "2015-09-07 08:05:03"},
        {morning, "yy-M-d H:m:s", 0, "15-9-7 8:5:3"},
        {morning, "dd.MM.yyyy", 0, "2015-09-07"},
        {morning, "dd.MM.yyyy", 3, "07.09.2015"},
        {evening, "MM/dd hh tt", 7, "09/07 08 PM"},
        {evening, "HH:mm  tt", 0, "20:05"},
        {CTime(2015, 9, 7, 0, 0, 0), "h t", 4, "12 AM"},
        {morning, "dd", 0, "07"},
    };
    for (const auto& c : cases) EXPECT_EQ(text(c.time, c.format, c.mask), c.text) << c.format;

    const std::string old = CTime::getFormat();
    CTime::setFormatString("dd/MM/yyyy hh:mm:ss tt");
    EXPECT_EQ(text(evening, "dd/MM/yyyy hh:mm:ss tt", 0), "07/09/2015 08:05:03 PM");
    EXPECT_EQ(CTime::getDateFormat(), CTime::dmy);
    CTime::setFormat(old);
    EXPECT_DEATH(CTime::setFormatString("yyyy MM dd"), "");
}

TEST(Time, ParsesOnlyWholeTimes) {
    struct {
        const char *text, *format, *result;
    } cases[] = {
        {"2015-09-07 08:05:03", "yyyy-MM-dd HH:mm:ss", "2015-09-07 08:05:03"},
        {"09/07/2015 08:05:03 PM", "MM/dd/yyyy hh:mm:ss tt", "2015-09-07 20:05:03"},
        {"7.9.2015 12:05:03 AM", "d.M.yyyy hh:mm:ss tt", "2015-09-07 00:05:03"},
        {"99999999999999999999-1-1 1:1:1", "yyyy-MM-dd HH:mm:ss", "2038-01-01 01:01:01"},
        {"2015-09-07 08:05", "yyyy-MM-dd HH:mm:ss", nullptr},
        {"2015-09-07 08:05:03", "yyyy-MM-dd hh:mm:ss", nullptr},
        {"2015-09-07 13:05:03 PM", "yyyy-MM-dd hh:mm:ss", nullptr},
        {"", "yyyy-MM-dd HH:mm:ss", nullptr},
    };
    LogCapture log;
    for (const auto& c : cases) {
        CTime time(2001, 2, 3, 4, 5, 6);
        EXPECT_EQ(time.parse(c.text, c.format), c.result != nullptr) << c.text;
        EXPECT_EQ(text(time), c.result ? c.result : "0000-00-00 00:00:00") << c.text;
    }
    EXPECT_TRUE(log.has("CTime parser input information is not enough.\n"));
}

// Sets a time zone with daylight saving and catches what would be done to the clocks.
class ClockTest : public testing::Test {
  protected:
    void SetUp() override {
        setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
        tzset();
        std::filesystem::current_path(m_folder.path());
        setHardwareClockResult("0");
        s_setClockResult = 0;
        s_clockSetTo = {};
        setLastError(0);
    }
    void TearDown() override {
        CTime::attachModifyProc({});
        unsetenv("TZ");
        tzset();
        std::filesystem::current_path(m_oldPath);
    }
    // Commands go to this program instead of the shell.
    void setHardwareClockResult(const std::string& code) {
        std::filesystem::permissions(
            m_folder.write("NorvaleExec", "#!/bin/sh\necho \"$*\" > command\nexit " + code + "\n"),
            std::filesystem::perms::owner_all);
    }

    TempFolder m_folder;
    std::filesystem::path m_oldPath = std::filesystem::current_path();
    LogCapture m_log;
};

TEST_F(ClockTest, IsSetToTheLocalTime) {
    EXPECT_TRUE(CTime::setCurrentTimeEx(CTime(2015, 7, 1, 12, 0, 0)));
    EXPECT_EQ(s_clockSetTo.tv_sec, 1435744800);  // 10:00 UTC
    EXPECT_EQ(m_folder.read("command"), "sh -c hwclock -w\n");
    EXPECT_TRUE(CTime::setCurrentTimeEx(CTime(1999, 1, 1, 0, 0, 0)));
    EXPECT_EQ(s_clockSetTo.tv_sec, 946681200);  // the first moment of 2000

    // makeTime knows standard time only.
    EXPECT_EQ(CTime(2015, 7, 1, 12, 0, 0).makeTime(), 1435748400u);
    EXPECT_EQ(text(CTime(1435748400ul)), "2015-07-01 12:00:00");
}

TEST_F(ClockTest, IsLeftAloneWithinTheTolerance) {
    CTime::setCurrentTime(CTime::getCurrentTime() + 300, 600);
    EXPECT_EQ(s_clockSetTo.tv_sec, 0);
}

TEST_F(ClockTest, FailuresSetTheLastError) {
    const CTime time(2015, 7, 1, 12, 0, 0);
    setHardwareClockResult("1");
    EXPECT_FALSE(CTime::setCurrentTimeEx(time));
    EXPECT_EQ(getLastError(), kErrorSetHardwareTime);
    EXPECT_TRUE(m_log.has("CTime::setCurrentTime()  rtc time set function failed\n"));

    // With a modify procedure its answer counts.
    setLastError(0);
    EXPECT_TRUE(CTime::attachModifyProc(+[](SystemTime t) { return t.year == 2015; }));
    EXPECT_TRUE(CTime::setCurrentTimeEx(time));
    EXPECT_FALSE(CTime::setCurrentTimeEx(CTime::minTime));

    s_setClockResult = -1;
    EXPECT_FALSE(CTime::setCurrentTimeEx(time));
    EXPECT_EQ(getLastError(), kErrorSetSystemTime);
}

TEST(Version, ReadsItsTexts) {
    LogCapture log(logLevelInfo);
    CVersion("Infra", 1, 0, 0, "295205M", "Sep 17 2015").print();
    CVersion("Application", 1, 0, 0, "$Rev: 23572 $", "Nov  6 2015").print();
    EXPECT_EQ(log.take(),
              "[libInfra] info [*] Infra 1.0.0.295205 Built in 2015/ 9/17 [*]\n"
              "[libInfra] info [*] Application 1.0.0.23572 Built in 2015/11/ 6 [*]\n");
}

}  // namespace
}  // namespace Norvale::Infra
