#pragma once

namespace Norvale::ZELK {

// What the storage log puts in front of a line, as text.
struct LineStamp {
    char front[64];  // "[TID:4711] 2016-04-21 "
    char time[16];   // "12:00:05"
};

// Of the calling thread and the current second. Made anew only when the second has changed: the
// thread's number takes a system call, the local time a lock of the whole process.
const LineStamp& currentLineStamp();

}  // namespace Norvale::ZELK
