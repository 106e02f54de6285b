#include "platform/infra/Calendar.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <mutex>

namespace Norvale::Infra {
namespace {

constexpr long kSecondsPerDay = 86400;
constexpr int kDaysOfMonth[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
constexpr int kDaysBefore[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};

constinit std::atomic<bool> enableTimezone{true};

bool isLeapYear(long year) {
    return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
}

void normalizeDate(SystemTime& time) {
    time.year = std::clamp(time.year, 1970, 2038);
    time.month = std::clamp(time.month, 1, 12);
    bool leapDay = time.month == 2 && time.day == 29 && isLeapYear(time.year);
    if (!leapDay) time.day = std::clamp(time.day, 1, kDaysOfMonth[time.month - 1]);
}

// Of a normalized date.
int dayOfYear(const SystemTime& time) {
    bool beforeLeapDay = time.month <= 2 && isLeapYear(time.year);
    return time.day + kDaysBefore[time.month - 1] - (beforeLeapDay ? 1 : 0);
}

int weekday(const SystemTime& time) {
    return (time.year + (time.year - 1968) / 4 - 1967 + dayOfYear(time)) % 7;
}

void setDate(long daysSince1970, SystemTime& time) {
    long years = daysSince1970 / 365;
    long day = daysSince1970 % 365;
    long year = 1970 + years;
    long leapDays = (years + 1) / 4;
    if (day < leapDays) {
        year--;
        day += isLeapYear(year) ? 366 : 365;
    }
    day -= leapDays;

    constexpr long kLeapDay = 59;
    bool onLeapDay = isLeapYear(year) && day == kLeapDay;
    if (isLeapYear(year) && day >= kLeapDay) day--;
    int month = 12;
    while (month > 1 && kDaysBefore[month - 1] > day) month--;
    time.year = static_cast<int>(year);
    time.month = month;
    time.day = static_cast<int>(day - kDaysBefore[month - 1]) + (onLeapDay ? 2 : 1);
}

// Seconds west of UTC.
long timezoneOffset() {
    if (!isTimezoneEnabled()) return 0;
    static constinit std::mutex s_mutex;
    std::lock_guard lock(s_mutex);
    tzset();
    return timezone;
}

}  // namespace

void normalize_time(SystemTime& time) {
    normalizeDate(time);
    time.wday = weekday(time);
    if (time.hour > 23) {
        time.hour = 23;
        time.minute = time.second = 59;
    }
    time.hour = std::max(time.hour, 0);
    time.minute = std::clamp(time.minute, 0, 59);
    time.second = std::clamp(time.second, 0, 59);
}

unsigned long time_to_seconds(const SystemTime& time) {
    SystemTime t = time;
    normalize_time(t);
    long days = t.year * 365L + (t.year - 1968) / 4 - 719051 + dayOfYear(t);
    return days * kSecondsPerDay + t.hour * 3600 + t.minute * 60 + t.second;
}

void seconds_to_time(unsigned long seconds, SystemTime& time) {
    long count = std::max(static_cast<long>(seconds), 0L);
    setDate(count / kSecondsPerDay, time);
    int rest = static_cast<int>(count % kSecondsPerDay);
    time.hour = rest / 3600;
    time.minute = rest / 60 % 60;
    time.second = rest % 60;
    time.wday = weekday(time);
}

unsigned long time_to_utc(const SystemTime& time) {
    return time_to_seconds(time) + timezoneOffset();
}

void utc_to_time(unsigned long utc, SystemTime& time) {
    seconds_to_time(utc - timezoneOffset(), time);
}

void disable_timezone() {
    enableTimezone = false;
}
bool isTimezoneEnabled() {
    return enableTimezone;
}

}  // namespace Norvale::Infra
