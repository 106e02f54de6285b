#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "platform/infra/Calendar.h"
#include "platform/infra/Function.h"

namespace Norvale::Infra {

// A calendar time with its arithmetic and texts, and the clocks of the system.
class CTime : public SystemTime {
  public:
    // Called after the system's clock was set; false means failure.
    using ModifyProc = TFunction1<bool, SystemTime>;
    // Sets the system's clock to a time, unless it differs by no more than the given seconds.
    using SetCurrentTimeHook = TFunction2<void, const CTime&, int>;

    enum DateFormat { ymd = 0, mdy = 1, dmy = 2 };

    // What `format` takes from the given format instead of from the global settings.
    enum FormatMask { maskSeparator = 1, maskDateOrder = 2, mask12Hour = 4 };

    static const CTime minTime;  // 2000-01-01 00:00:00
    static const CTime maxTime;  // 2038-01-01 00:00:00

    CTime() = default;
    constexpr explicit CTime(const SystemTime& time) : SystemTime(time) {}
    CTime(int year, int month, int day, int hour, int minute, int second);
    explicit CTime(unsigned long utc) { breakTime(utc); }

    // From and to seconds since 1970 in UTC.
    void breakTime(unsigned long utc) { utc_to_time(utc, *this); }
    unsigned long makeTime() const { return time_to_utc(*this); }

    // Compare year to second.
    bool operator==(const CTime& other) const { return (*this <=> other) == 0; }
    std::strong_ordering operator<=>(const CTime& other) const;

    // Differences in seconds.
    long operator-(const CTime& other) const;
    CTime& operator+=(long seconds);
    CTime& operator-=(long seconds);
    CTime operator+(long seconds) const { return CTime(*this) += seconds; }
    CTime operator-(long seconds) const { return CTime(*this) -= seconds; }

    // Texts by a format of the letters y M d H h m s t and the separators "-", "." and "/".
    // `buf` must have room for the whole text. Date order, separator and 12-hour mode are the
    // global ones, except for what `mask` names.
    void format(char* buf, const char* format, int mask = 0) const;
    // False leaves year to second 0.
    bool parse(const char* text, const char* format, int unused = 0);

    // The wall clock: local time, and seconds since 1970.
    static CTime getCurrentTime();
    static long getCurrentUTCtime();

    // The monotonic clock, which drives all time-outs; 0 when it cannot be read.
    static uint64_t getCurrentMilliSecond();
    static uint64_t getCurrentMicroSecond();

    // Set the system's clock through the hook. The second form gives false when the thread's
    // last error is one of the two below, also from an earlier call.
    static void setCurrentTime(const CTime& time, int toleranceSeconds = 0);
    static bool setCurrentTimeEx(const CTime& time, int toleranceSeconds = 0);
    static bool attachModifyProc(const ModifyProc& proc);  // true when it is not empty
    static SetCurrentTimeHook attachSetCurrentTimeHook(const SetCurrentTimeHook& hook);
    static int disableTimezone();

    // The global format; set it before other threads use times.
    static void setFormatString(const char* format);
    static void setFormat(const std::string& format) { setFormatString(format.c_str()); }
    static std::string getFormat();
    static DateFormat getDateFormat();
    static bool get12Hour();
    static char getSeparator();
};

// The last error after the system's clock could not be set, or only in part.
constexpr int kErrorSetSystemTime = 0x1000000e;
constexpr int kErrorSetHardwareTime = 0x1000000f;

// The hook at first: sets the system's and the hardware's clock.
void setSysCurrentTime(const CTime& time, int toleranceSeconds);

}  // namespace Norvale::Infra
