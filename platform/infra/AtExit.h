#pragma once

#include <unistd.h>

#include <cstdlib>

namespace Norvale::Infra {

// Runs a handler without captures when the process exits. A forked child leaves it out: the
// threads that handlers wait for are only in the process that started them. Each handler is
// registered once. False when the system refuses.
template <class Handler>
bool atExit(Handler) {
    static const pid_t owner = getpid();
    return std::atexit([] {
               if (getpid() == owner) Handler{}();
           }) == 0;
}

}  // namespace Norvale::Infra
