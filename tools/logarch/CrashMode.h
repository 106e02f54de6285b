#pragma once

// How a failure of this program ends: with a dump of its memory beside the program, named
// after it, and an exit code of its own.

// Structured: from now on any failure ends with code 1, or 23 when the dump fails as well.
void InstallCrashMode(bool structured);

// Runs a procedure and returns its result. Failures of the processor's kind end the program
// with code 2 meanwhile.
int RunUnderVectoredHandler(int (*procedure)(int argument, void* userData), int argument,
                            void* userData);
