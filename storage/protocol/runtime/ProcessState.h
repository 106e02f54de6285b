#pragma once

#include <span>

// What a process can tell of itself, for the crash report. The prints go into the storage log at
// fatal level.
namespace Norvale::ZELK {

bool isJavaProc();  // this process is a Java virtual machine

void printStackTrace(std::span<void* const> frames);  // return addresses, innermost first
void printProcessMaps();

}  // namespace Norvale::ZELK
