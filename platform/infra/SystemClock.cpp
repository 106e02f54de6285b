#include <sys/time.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <utility>

#include "platform/infra/LastError.h"
#include "platform/infra/Log.h"
#include "platform/infra/SystemCall.h"
#include "platform/infra/Time.h"

namespace Norvale::Infra {
namespace {

struct ClockHooks {
    CTime::ModifyProc s_proc;
    CTime::SetCurrentTimeHook s_setTimeHook{setSysCurrentTime};
};

ClockHooks& hooks() {
    static ClockHooks& global = *new ClockHooks;  // outlives all static objects
    return global;
}

// Local time, daylight saving included, as getCurrentTime gives it.
time_t toUtc(const CTime& time) {
    tm fields{};
    fields.tm_year = time.year - 1900;
    fields.tm_mon = time.month - 1;
    fields.tm_mday = time.day;
    fields.tm_hour = time.hour;
    fields.tm_min = time.minute;
    fields.tm_sec = time.second;
    fields.tm_isdst = -1;
    return isTimezoneEnabled() ? mktime(&fields) : timegm(&fields);
}

// Tells the modify procedure; without one the hardware clock's result counts.
bool completeClockChange(const CTime& time, bool hardwareSet) {
    if (const CTime::ModifyProc& modified = hooks().s_proc; !modified.empty()) {
        if (modified(time)) {
            logLibName(logLevelInfo, "libInfra", "CTime::setCurrentTime() successful\n");
            return true;
        }
        logLibName(logLevelError, "libInfra",
                   "CTime::setCurrentTime()  callback function failed\n");
        return false;
    }
    if (hardwareSet)
        logLibName(logLevelInfo, "libInfra",
                   "CTime::setCurrentTime() success without callback function\n");
    else
        logLibName(logLevelError, "libInfra",
                   "CTime::setCurrentTime()  rtc time set function failed\n");
    return hardwareSet;
}

}  // namespace

void setSysCurrentTime(const CTime& wanted, int toleranceSeconds) {
    const CTime time = std::clamp(wanted, CTime::minTime, CTime::maxTime);
    if (toleranceSeconds != 0 && labs(CTime::getCurrentTime() - time) <= toleranceSeconds) return;

    logLibName(logLevelInfo, "libInfra", "CTime::setCurrentTime to %04d-%02d-%02d %02d:%02d:%02d\n",
               time.year, time.month, time.day, time.hour, time.minute, time.second);
    const timeval now{.tv_sec = toUtc(time), .tv_usec = 0};
    if (settimeofday(&now, nullptr) != 0) {
        setLastError(kErrorSetSystemTime);
        return;
    }
    const bool hardwareSet = systemCall("hwclock -w") == 0;
    if (!hardwareSet)
        logLibName(logLevelWarn, "libInfra", "CTime::setCurrentTime(): hwclock -w failed\n");
    if (!completeClockChange(time, hardwareSet)) setLastError(kErrorSetHardwareTime);
}

void CTime::setCurrentTime(const CTime& time, int toleranceSeconds) {
    hooks().s_setTimeHook(time, toleranceSeconds);
}

bool CTime::setCurrentTimeEx(const CTime& time, int toleranceSeconds) {
    setCurrentTime(time, toleranceSeconds);
    const int error = getLastError();
    return error != kErrorSetSystemTime && error != kErrorSetHardwareTime;
}

bool CTime::attachModifyProc(const ModifyProc& proc) {
    hooks().s_proc = proc;
    return !proc.empty();
}

CTime::SetCurrentTimeHook CTime::attachSetCurrentTimeHook(const SetCurrentTimeHook& hook) {
    return std::exchange(hooks().s_setTimeHook, hook);
}

int CTime::disableTimezone() {
    disable_timezone();
    return 0;
}

}  // namespace Norvale::Infra
