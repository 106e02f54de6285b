#include "cfgclient/backend/os/AxThread.h"

#include <limits.h>
#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <future>
#include <memory>
#include <thread>

#include "cfgclient/backend/os/AxLog.h"

struct AxThread {
    pthread_t thread{};
    unsigned id = 0;
};

namespace {

// What a new thread needs to begin; it owns this and reports its id through it.
struct Start {
    AX_ThreadRoutine routine;
    void* argument;
    std::promise<unsigned> id;
};

void* threadMain(void* data) {
    std::unique_ptr<Start> start(static_cast<Start*>(data));
    auto [routine, argument] = std::pair(start->routine, start->argument);
    start->id.set_value(AX_CurrentThreadId());
    start.reset();
    return reinterpret_cast<void*>(static_cast<uintptr_t>(routine(argument)));
}

int setPriority(unsigned threadId, int priority) {
    constexpr int kNiceStep = 5;
    return setpriority(PRIO_PROCESS, threadId, std::clamp(-priority * kNiceStep, -20, 19));
}

}  // namespace

int AX_CreateThread(AX_ThreadRoutine routine, void* argument, unsigned flags, unsigned* threadId,
                    AX_ThreadHandle* handle, int priority, void*, unsigned stackSize) {
    if (flags & kAxStartSuspended) return -1;

    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    if (stackSize)
        pthread_attr_setstacksize(&attributes, std::max<size_t>(stackSize, PTHREAD_STACK_MIN));
    if (!handle) pthread_attr_setdetachstate(&attributes, PTHREAD_CREATE_DETACHED);

    auto start = std::make_unique<Start>(Start{routine, argument, {}});
    std::future<unsigned> id = start->id.get_future();
    pthread_t thread;
    int error = pthread_create(&thread, &attributes, threadMain, start.get());
    pthread_attr_destroy(&attributes);
    if (error) {
        AX_Log({__FILE__, __LINE__, 3}, "_beginthreadex failed, errno %d", error);
        return -1;
    }
    start.release();

    unsigned started = id.get();
    if (priority != kAxKeepPriority) setPriority(started, priority);
    if (threadId) *threadId = started;
    if (handle) *handle = new AxThread{thread, started};
    return 0;
}

int AX_JoinThread(AX_ThreadHandle handle, unsigned* exitCode) {
    if (!handle) return -1;
    void* result = nullptr;
    if (pthread_join(handle->thread, &result) != 0) return -1;
    delete handle;
    if (exitCode) *exitCode = static_cast<unsigned>(reinterpret_cast<uintptr_t>(result));
    return 0;
}

int AX_SetThreadPriority(AX_ThreadHandle handle, int priority) {
    return handle ? setPriority(handle->id, priority) : -1;
}

unsigned AX_CurrentThreadId() {
    return static_cast<unsigned>(gettid());
}
bool AX_IsCurrentThread(unsigned threadId) {
    return threadId == AX_CurrentThreadId();
}

int AX_Sleep(unsigned milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    return 0;
}

int64_t AX_GetTickMs() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

int AX_TlsAlloc(int* index) {
    pthread_key_t key;
    *index = pthread_key_create(&key, nullptr) == 0 ? static_cast<int>(key) : -1;
    return *index;
}
void* AX_TlsGetValue(int index) {
    return pthread_getspecific(static_cast<pthread_key_t>(index));
}
int AX_TlsSetValue(int index, void* value) {
    return pthread_setspecific(static_cast<pthread_key_t>(index), value) == 0 ? 0 : -1;
}
int AX_TlsFree(int index) {
    return pthread_key_delete(static_cast<pthread_key_t>(index)) == 0 ? 0 : -1;
}
