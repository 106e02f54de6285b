#pragma once

#include <cstdint>

// Threads, thread-local values, sleeping and a clock. Results are 0 or -1 unless told.

using AX_ThreadRoutine = unsigned (*)(void* argument);
using AX_ThreadHandle = struct AxThread*;

constexpr int kAxKeepPriority = 127;
constexpr unsigned kAxStartSuspended = 4;

// The thread id is known when this returns. Without a handle the thread cleans up after
// itself; with one, AX_JoinThread must be called. Stack size 0 is the system's default.
// Nothing here could resume a suspended thread, so kAxStartSuspended is refused.
int AX_CreateThread(AX_ThreadRoutine routine, void* argument, unsigned flags, unsigned* threadId,
                    AX_ThreadHandle* handle, int priority = kAxKeepPriority,
                    void* reserved = nullptr, unsigned stackSize = 0);

// Waits for the thread's end and frees the handle.
int AX_JoinThread(AX_ThreadHandle handle, unsigned* exitCode = nullptr);

// -2 (lowest) to 2 (highest), 0 is normal; raising needs the right to do so.
int AX_SetThreadPriority(AX_ThreadHandle handle, int priority);

unsigned AX_CurrentThreadId();
bool AX_IsCurrentThread(unsigned threadId);

int AX_Sleep(unsigned milliseconds);

// Milliseconds of a clock that never jumps.
int64_t AX_GetTickMs();

// Returns the index of a new thread-local value and stores it too; -1 when there is none left.
int AX_TlsAlloc(int* index);
void* AX_TlsGetValue(int index);
int AX_TlsSetValue(int index, void* value);
int AX_TlsFree(int index);
