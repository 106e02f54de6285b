#include "cfgclient/backend/os/ThreadBase.h"

ThreadBase::~ThreadBase() {
    ThreadBase::Stop();
}

bool ThreadBase::Start() {
    std::lock_guard lock(m_lock);
    if (m_state != kIdle) return true;
    m_state = kRunning;
    if (AX_CreateThread(ThreadProc, this, 0, nullptr, &m_handle, kAxKeepPriority, nullptr,
                        m_stackSize) == 0)
        return true;
    m_state = kIdle;
    return false;
}

bool ThreadBase::Stop() {
    if (AX_IsCurrentThread(m_threadId)) {
        m_state = kStopping;
        return false;
    }
    std::lock_guard lock(m_lock);
    if (m_state == kIdle) return true;
    m_state = kStopping;
    wake();
    AX_JoinThread(m_handle);
    m_handle = nullptr;
    m_threadId = 0;
    m_state = kIdle;
    return true;
}

unsigned ThreadBase::ThreadProc(void* object) {
    auto* self = static_cast<ThreadBase*>(object);
    self->m_threadId = AX_CurrentThreadId();
    while (self->isRunning())
        if (self->run() < 0) self->m_state = kStopping;
    self->m_threadId = 0;  // another thread may get it
    return 0;
}
