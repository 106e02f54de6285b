#pragma once

// Calendar arithmetic on local or UTC times from 1970 to 2038.
namespace Norvale::Infra {

struct SystemTime {
    int year = 0;
    int month = 0;  // 1 to 12
    int day = 0;    // 1 to 31
    int wday = 0;   // 0 is Sunday
    int hour = 0;
    int minute = 0;
    int second = 0;
    int isdst = 0;  // carried, never computed or compared
};

// Clamps every field into its range (nothing is carried over) and computes the weekday.
void normalize_time(SystemTime& time);

// Seconds since 1970-01-01 00:00:00 and back, without a time zone. Seconds that are negative as
// a signed number count as 0.
unsigned long time_to_seconds(const SystemTime& time);
void seconds_to_time(unsigned long seconds, SystemTime& time);

// The same between local time and UTC, by the zone's standard time: daylight saving is not
// applied.
unsigned long time_to_utc(const SystemTime& time);
void utc_to_time(unsigned long utc, SystemTime& time);

// From now on local time counts as UTC.
void disable_timezone();
bool isTimezoneEnabled();

}  // namespace Norvale::Infra
