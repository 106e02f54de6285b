#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

// Dates, codes and texts of the stream formats.
struct CSPConvert {
    static uint16_t ShortSwapBytes(uint16_t value) { return __builtin_bswap16(value); }
    static uint32_t IntSwapBytes(uint32_t value) { return __builtin_bswap32(value); }
    static uint64_t Int64SwapBytes(uint64_t value) { return __builtin_bswap64(value); }
    static void ToUpper(char* text, int length);  // ASCII only

    // A packed date, as the frame container has it.
    static SP_TIME DateTimeToSPTime(uint32_t date);
    // Seconds since 1970 of a local time; the time is taken as standard time.
    static long SPTimeToTimeStamp(const SP_TIME& time);
    // The local time; all zero when it cannot be told.
    static SP_TIME UTCToSPTime(long seconds);
    // Goes on by so much, into the next day, month and year where need be. No date stays none.
    static void AddMilliseconds(SP_TIME& time, uint32_t milliseconds);

    // The SP_ENCODE_AUDIO_TYPE of a WAVE format tag or of a codec's name; 0 for an unknown one.
    static int WaveFormatToEncodeType(int tag);
    static int WaveFormatToEncodeType(const char* text, int length);

    // From the last "." on; empty without one.
    static std::string GetExt(std::string_view path);
};

}  // namespace Norvale::Avsplit
