#include "platform/infra/Time.h"

#include <sys/time.h>

#include <ctime>
#include <tuple>

#include "platform/infra/Log.h"

namespace Norvale::Infra {

constinit const CTime CTime::minTime(SystemTime{.year = 2000, .month = 1, .day = 1, .wday = 6});
constinit const CTime CTime::maxTime(SystemTime{.year = 2038, .month = 1, .day = 1, .wday = 5});

CTime::CTime(int year, int month, int day, int hour, int minute, int second)
    : SystemTime{year, month, day, 0, hour, minute, second} {
    normalize_time(*this);
}

std::strong_ordering CTime::operator<=>(const CTime& other) const {
    auto fields = [](const CTime& t) {
        return std::tie(t.year, t.month, t.day, t.hour, t.minute, t.second);
    };
    return fields(*this) <=> fields(other);
}

long CTime::operator-(const CTime& other) const {
    return static_cast<long>(time_to_seconds(*this) - time_to_seconds(other));
}

CTime& CTime::operator+=(long seconds) {
    seconds_to_time(time_to_seconds(*this) + seconds, *this);
    return *this;
}

CTime& CTime::operator-=(long seconds) {
    seconds_to_time(time_to_seconds(*this) - seconds, *this);
    return *this;
}

CTime CTime::getCurrentTime() {
    time_t now = getCurrentUTCtime();
    tm local{};
    localtime_r(&now, &local);
    return CTime(SystemTime{.year = local.tm_year + 1900,
                            .month = local.tm_mon + 1,
                            .day = local.tm_mday,
                            .wday = local.tm_wday,
                            .hour = local.tm_hour,
                            .minute = local.tm_min,
                            .second = local.tm_sec});
}

long CTime::getCurrentUTCtime() {
    timeval now{};
    gettimeofday(&now, nullptr);
    return now.tv_sec;
}

uint64_t CTime::getCurrentMilliSecond() {
    timespec now;
    if (long result = clock_gettime(CLOCK_MONOTONIC, &now); result != 0) {
        LOG_STATIC(logLevelError, "libInfra",
                   "CTime::getCurrentMilliSecond, sys_clock_gettime failed, error : %ld\n", result);
        return 0;
    }
    return now.tv_sec * 1000ull + now.tv_nsec / 1000000;
}

uint64_t CTime::getCurrentMicroSecond() {
    timespec now;
    if (long result = clock_gettime(CLOCK_MONOTONIC, &now); result != 0) {
        LOG_STATIC(logLevelError, "libInfra",
                   "CTime::getCurrentMicroSecond, sys_clock_gettime failed, error : %ld\n", result);
        return 0;
    }
    return now.tv_sec * 1000000ull + now.tv_nsec / 1000;
}

}  // namespace Norvale::Infra
