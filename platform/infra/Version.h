#pragma once

#include "platform/infra/Calendar.h"

namespace Norvale::Infra {

// The version record that every library of the platform prints or hands out.
struct CVersion {
    // `svn` is a revision text such as "295205M" or "$Rev: 23572 $"; `date` one such as
    // "Sep 17 2015".
    CVersion(const char* name, int major, int minor, int revision, const char* svn,
             const char* date);

    void print() const;  // at info level

    static void setAppDate(const char* date);

    char name[32];
    int major;
    int minor;
    int revision;
    int svn;
    SystemTime date;  // only year, month and day

    static SystemTime appDate;  // the application's build date
};

}  // namespace Norvale::Infra
