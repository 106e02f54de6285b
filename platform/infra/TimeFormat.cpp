#include <algorithm>
#include <array>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <optional>
#include <string_view>

#include "platform/infra/Assert.h"
#include "platform/infra/Log.h"
#include "platform/infra/Time.h"

namespace Norvale::Infra {
namespace {

struct FormatSettings {
    std::string s_format = "yyyy-MM-dd HH:mm:ss";
    CTime::DateFormat s_dateFormat = CTime::ymd;
    bool s_12hour = false;
    char s_dateSeparator = '-';
};

FormatSettings& settings() {
    static FormatSettings& global = *new FormatSettings;  // outlives all static objects
    return global;
}

bool isIn(char letter, std::string_view set) {
    return set.find(letter) != set.npos;
}

// The order of the date parts; a missing letter counts as standing behind the text.
std::optional<CTime::DateFormat> dateOrder(std::string_view format) {
    const size_t y = format.find('y'), M = format.find('M'), d = format.find('d');
    if (y < M && M < d) return CTime::ymd;
    if (M < d && d < y) return CTime::mdy;
    if (d < M && M < y) return CTime::dmy;
    return std::nullopt;
}

std::string number(int value, int digits) {
    char text[16];
    snprintf(text, sizeof text, "%0*d", digits, value);
    return text;
}

// The texts of year, month and day in the order in which the format's date runs take them.
class DateTexts {
  public:
    DateTexts(const SystemTime& time, std::string_view format, CTime::DateFormat order) {
        auto count = [&](char letter) { return std::count(format.begin(), format.end(), letter); };
        std::string year, month, day;
        if (count('y') > 0)
            year = count('y') >= 3 ? number(time.year, 4) : number(time.year % 100, 2);
        if (count('M') > 0) month = number(time.month, count('M') >= 2 ? 2 : 1);
        if (count('d') > 0) day = number(time.day, count('d') >= 2 ? 2 : 1);

        if (order == CTime::ymd) m_texts = {year, month, day};
        if (order == CTime::mdy) m_texts = {month, day, year};
        if (order == CTime::dmy) m_texts = {day, month, year};
        std::stable_partition(m_texts.begin(), m_texts.end(),
                              [](const std::string& text) { return !text.empty(); });
    }

    std::string next() { return m_next < m_texts.size() ? m_texts[m_next++] : std::string(); }

  private:
    std::array<std::string, 3> m_texts;
    size_t m_next = 0;
};

int hourOfHalfDay(int hour) {
    if (hour == 0) return 12;
    return hour > 12 ? hour - 12 : hour;
}

}  // namespace

void CTime::format(char* buf, const char* formatText, int mask) const {
    INFRA_ASSERT(buf);
    const std::string_view format = formatText;
    DateFormat order = settings().s_dateFormat;
    if (mask & maskDateOrder) {
        auto own = dateOrder(format);
        if (!own) INFRA_ASSERT(0);
        order = *own;
    }
    const bool halfDays = mask & mask12Hour ? isIn('h', format) : settings().s_12hour;
    DateTexts dates(*this, format, order);

    std::string out;
    for (size_t i = 0; i < format.size();) {
        // Letters count by runs; H and h are one letter.
        const char letter = format[i];
        const std::string_view same = isIn(letter, "Hh") ? "Hh" : format.substr(i, 1);
        const size_t end = std::min(format.find_first_not_of(same, i), format.size());
        const int digits = end - i >= 2 ? 2 : 1;
        if (isIn(letter, "Hh")) {
            out += number(halfDays ? hourOfHalfDay(hour) : hour, digits);
        } else if (letter == 'm') {
            out += number(minute, digits);
        } else if (letter == 's') {
            out += number(second, digits);
        } else if (isIn(letter, "yMd")) {
            out += dates.next();
        } else if (letter == 't' && halfDays) {
            out += hour < 12 ? "AM" : "PM";
        } else if (letter == 't') {
            out.erase(out.find_last_not_of(' ') + 1);
        } else if (isIn(letter, "-./") && !(mask & maskSeparator)) {
            out.append(end - i, settings().s_dateSeparator);
        } else {
            out += format.substr(i, end - i);
        }
        i = end;
    }
    memcpy(buf, out.c_str(), out.size() + 1);
}

bool CTime::parse(const char* text, const char* formatText, int) {
    const std::string_view format = formatText;
    auto fail = [this](const char* reason) {
        LOG_OBJECT(logLevelError, "libInfra", "%s\n", reason);
        year = month = day = hour = minute = second = 0;
        return false;
    };

    std::array<int, 6> numbers{};
    size_t count = 0;
    for (const char* p = text; *p && count < numbers.size(); count++) {
        constexpr int kEnough = 100000;  // no field is larger
        for (; isdigit(static_cast<unsigned char>(*p)); p++)
            numbers[count] = std::min(numbers[count] * 10 + (*p - '0'), kEnough);
        while (*p && !isdigit(static_cast<unsigned char>(*p))) p++;
    }
    if (count < numbers.size()) return fail("CTime parser input information is not enough.");

    if (auto order = dateOrder(format)) {
        const auto& n = numbers;
        if (order == ymd) year = n[0], month = n[1], day = n[2];
        if (order == mdy) year = n[2], month = n[0], day = n[1];
        if (order == dmy) year = n[2], month = n[1], day = n[0];
    }
    hour = numbers[3];
    minute = numbers[4];
    second = numbers[5];

    if (isIn('h', format)) {
        if (hour >= 13)
            return fail("CTime parser input hour format is not accord with real value format.");
        if (strstr(text, "PM"))
            hour = hour == 12 ? 12 : hour + 12;
        else if (strstr(text, "AM"))
            hour = hour == 12 ? 0 : hour;
        else
            return fail("12 hours time point is unclear.");
    }
    normalize_time(*this);
    return true;
}

void CTime::setFormatString(const char* format) {
    FormatSettings& global = settings();
    global.s_format = format ? format : "";
    const char separator = isIn('.', global.s_format)   ? '.'
                           : isIn('/', global.s_format) ? '/'
                           : isIn('-', global.s_format) ? '-'
                                                        : '\0';
    if (!separator) INFRA_ASSERT(0);
    global.s_dateSeparator = separator;
    global.s_12hour = isIn('h', global.s_format);
    auto order = dateOrder(global.s_format);
    if (!order) INFRA_ASSERT(0);
    global.s_dateFormat = *order;
}

std::string CTime::getFormat() {
    return settings().s_format;
}
CTime::DateFormat CTime::getDateFormat() {
    return settings().s_dateFormat;
}
bool CTime::get12Hour() {
    return settings().s_12hour;
}
char CTime::getSeparator() {
    return settings().s_dateSeparator;
}

}  // namespace Norvale::Infra
