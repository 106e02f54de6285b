#include "platform/infra/Version.h"

#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "platform/infra/Log.h"

namespace Norvale::Infra {
namespace {

// The number behind a leading run of "$", letters and ":".
int parseRevision(const char* text) {
    while (*text == '$' || *text == ':' || isalpha(static_cast<unsigned char>(*text))) text++;
    return atoi(text);
}

// "Sep 17 2015". An unknown month is 13.
SystemTime parseDate(const char* text) {
    static constexpr std::string_view kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                                   "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    SystemTime date;
    char month[4] = "";
    sscanf(text, "%3s %d %d", month, &date.day, &date.year);
    date.month = 1;
    for (std::string_view name : kMonths) {
        if (name == month) break;
        date.month++;
    }
    return date;
}

}  // namespace

constinit SystemTime CVersion::appDate{.year = 2000, .month = 1, .day = 1, .wday = 6};

CVersion::CVersion(const char* name, int major, int minor, int revision, const char* svn,
                   const char* date)
    : major(major),
      minor(minor),
      revision(revision),
      svn(parseRevision(svn)),
      date(parseDate(date)) {
    snprintf(this->name, sizeof this->name, "%s", name);
}

void CVersion::print() const {
    logLibName(logLevelInfo, "libInfra", "[*] %s %d.%d.%d.%d Built in %d/%2d/%2d [*]\n", name,
               major, minor, revision, svn, date.year, date.month, date.day);
}

void CVersion::setAppDate(const char* text) {
    SystemTime parsed = parseDate(text);
    appDate.year = parsed.year;
    appDate.month = parsed.month;
    appDate.day = parsed.day;
}

}  // namespace Norvale::Infra
