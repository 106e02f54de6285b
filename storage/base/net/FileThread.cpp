#include "storage/base/net/FileThread.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/infra/ThreadLite.h"
#include "storage/base/net/Message.h"
#include "storage/base/net/NFile.h"

namespace Norvale::NetFramework {
namespace {

struct FileThreads {
    std::mutex mutex;  // guards all below
    std::condition_variable wake;
    std::deque<CNFile*> events;  // null for messages
    unsigned m_threadnum = 0;    // 0: nothing can be registered
    bool ending = false;

    std::vector<std::unique_ptr<Infra::CThreadLite>> m_threadpool;  // of creation and destruction
};

// Never destroyed: objects that end late at process exit still call the reactor.
FileThreads& s_threads = *new FileThreads;

bool registerEvent(CNFile* file) {
    std::lock_guard lock(s_threads.mutex);
    if (s_threads.m_threadnum == 0) return false;
    s_threads.events.push_back(file);
    s_threads.wake.notify_one();
    return true;
}

// Handles the first event; the lock is released meanwhile.
void handle_file_io(std::unique_lock<std::mutex>& lock) {
    CNFile* file = s_threads.events.front();
    s_threads.events.pop_front();
    lock.unlock();
    if (file)
        file->handle_io();
    else
        CMessage::handle_notify_IO();
    lock.lock();
}

void FileThreadProc(Infra::CThreadLite&) {
    std::unique_lock lock(s_threads.mutex);
    for (;;) {
        s_threads.wake.wait(lock, [] { return !s_threads.events.empty() || s_threads.ending; });
        if (s_threads.events.empty()) return;
        handle_file_io(lock);
    }
}

}  // namespace

int CFileThread::CreateFileThread(unsigned processors) {
    unsigned running = 0;
    for (unsigned i = 0; i < 2 * processors; i++) {
        auto thread =
            std::make_unique<Infra::CThreadLite>(FileThreadProc, "NetFramework::FileThread");
        if (!thread->createThread()) break;
        s_threads.m_threadpool.push_back(std::move(thread));
        running++;
    }
    if (running == 0) return -1;
    {
        std::lock_guard lock(s_threads.mutex);
        s_threads.m_threadnum = running;
    }
    RegisterMsg();  // there may be messages from before
    return 0;
}

int CFileThread::DestroyFileThread() {
    std::unique_lock lock(s_threads.mutex);
    if (s_threads.m_threadnum == 0) return 0;
    s_threads.ending = true;
    s_threads.wake.notify_all();
    lock.unlock();
    s_threads.m_threadpool.clear();  // waits for them
    lock.lock();
    while (!s_threads.events.empty()) handle_file_io(lock);  // came after the last thread left
    s_threads.m_threadnum = 0;
    s_threads.ending = false;
    return 0;
}

int CFileThread::GetFileThreadState() {
    std::lock_guard lock(s_threads.mutex);
    return s_threads.m_threadnum != 0;
}

bool CFileThread::RegisterEvent(CNFile& file) {
    return registerEvent(&file);
}

void CFileThread::RegisterMsg() {
    registerEvent(nullptr);
}

}  // namespace Norvale::NetFramework
