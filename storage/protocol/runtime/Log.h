#pragma once

namespace Norvale::ZELK {

// The storage log. Each function returns the length of the formatted line, 0 when its level is
// not printed; lines are cut to 8191 characters. A text without "\n" at its end is continued by
// the next one.
[[gnu::format(printf, 1, 2)]] int zelkLogFatal(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int zelkLogError(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int zelkLogWarn(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int zelkLogInfo(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int zelkLogTrace(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int zelkLogDebug(const char* format, ...);

// Whether a line of this level would be printed. Ask before making a text only for the log.
bool isZelkLogPrinted(int level);

// The highest level that is printed: 1 (fatal) to 6 (debug), 0 for none.
void setZelkPrintLogLevel(int level);

}  // namespace Norvale::ZELK
