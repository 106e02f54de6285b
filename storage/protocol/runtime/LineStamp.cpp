#include "storage/protocol/runtime/LineStamp.h"

#include <pthread.h>

#include <cstdio>

#include "platform/infra/Thread.h"
#include "platform/infra/Time.h"

namespace Norvale::ZELK {
namespace {

constexpr long kNever = -1;
thread_local long t_second = kNever;  // that t_stamp was made for
thread_local LineStamp t_stamp;

// A forked child's only thread has a new number.
[[maybe_unused]] const int s_atFork = pthread_atfork(nullptr, nullptr, [] { t_second = kNever; });

}  // namespace

const LineStamp& currentLineStamp() {
    const long second = Infra::CTime::getCurrentUTCtime();
    if (second == t_second) return t_stamp;
    const Infra::CTime now = Infra::CTime::getCurrentTime();
    snprintf(t_stamp.front, sizeof t_stamp.front, "[TID:%d] %04d-%02d-%02d ",
             Infra::CThread::getCurrentThreadID(), now.year, now.month, now.day);
    snprintf(t_stamp.time, sizeof t_stamp.time, "%02d:%02d:%02d", now.hour, now.minute, now.second);
    t_second = second;
    return t_stamp;
}

}  // namespace Norvale::ZELK
