#pragma once


namespace Norvale::ZELK {

// For host programs that handle fatal signals themselves: the library then writes no crash report.
// Before the first object system is made; false afterwards.
bool refuseBacktrace();

// Installs the crash report unless that was refused.
void installBacktrace();

}  // namespace Norvale::ZELK
