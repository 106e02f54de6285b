#include "media/avsplit/tools/Convert.h"

#include <ctime>

#include "media/common/NavFormat.h"

namespace Norvale::Avsplit {
namespace {

SP_TIME fromCalendar(const std::tm& date) {
    return {date.tm_year + 1900,
            date.tm_mon + 1,
            date.tm_mday,
            date.tm_hour,
            date.tm_min,
            date.tm_sec,
            0};
}

std::tm toCalendar(const SP_TIME& time) {
    std::tm date{};
    date.tm_year = time.nYear - 1900;
    date.tm_mon = time.nMonth - 1;
    date.tm_mday = time.nDay;
    date.tm_hour = time.nHour;
    date.tm_min = time.nMinute;
    date.tm_sec = time.nSecond;
    return date;
}

}  // namespace

void CSPConvert::ToUpper(char* text, int length) {
    if (!text) return;
    for (char* c = text; c < text + length; ++c)
        if (*c >= 'a' && *c <= 'z') *c = static_cast<char>(*c - 'a' + 'A');
}

SP_TIME CSPConvert::DateTimeToSPTime(uint32_t date) {
    return fromCalendar(Media::Nav::unpackDate(date));
}

long CSPConvert::SPTimeToTimeStamp(const SP_TIME& time) {
    std::tm date = toCalendar(time);
    return std::mktime(&date);
}

SP_TIME CSPConvert::UTCToSPTime(long seconds) {
    std::time_t moment = seconds;
    std::tm date;
    return localtime_r(&moment, &date) ? fromCalendar(date) : SP_TIME{};
}

void CSPConvert::AddMilliseconds(SP_TIME& time, uint32_t milliseconds) {
    if (time.nMonth == 0) return;
    const int64_t total = int64_t{time.nMilliSecond} + milliseconds;
    std::tm date = toCalendar(time);
    const std::time_t moment = timegm(&date) + total / 1000;
    if (!gmtime_r(&moment, &date)) return;
    time = fromCalendar(date);
    time.nMilliSecond = static_cast<int>(total % 1000);
}

int CSPConvert::WaveFormatToEncodeType(int tag) {
    switch (tag) {
        case 1:
            return SP_ENCODE_AUDIO_PCM16;
        case 2:
        case 17:
            return SP_ENCODE_MS_ADPCM;
        case 6:
            return SP_ENCODE_AUDIO_G711A;
        case 7:
            return SP_ENCODE_PCM_MULAW;
        case 20:
            return SP_ENCODE_AUDIO_G723;
        case 64:
            return SP_ENCODE_AUDIO_G721;
        case 68:
            return SP_ENCODE_AUDIO_G729;
        case 85:
            return SP_ENCODE_AUDIO_MP3;
        case 101:
            return SP_ENCODE_AUDIO_G722_1;
        case 176:
        case 384:
            return SP_ENCODE_AUDIO_AAC;
        case 0x4201:
            return SP_ENCODE_AUDIO_AMR;
        default:
            return SP_ENCODE_AUDIO_UNKNOWN;
    }
}

int CSPConvert::WaveFormatToEncodeType(const char* text, int length) {
    if (!text || length < 4) return SP_ENCODE_AUDIO_UNKNOWN;
    std::string_view name(text, 4);
    return name == "G711" || name == "g711" ? SP_ENCODE_AUDIO_G711A : SP_ENCODE_AUDIO_UNKNOWN;
}

std::string CSPConvert::GetExt(std::string_view path) {
    size_t dot = path.rfind('.');
    return std::string(dot == std::string_view::npos ? "" : path.substr(dot));
}

}  // namespace Norvale::Avsplit
