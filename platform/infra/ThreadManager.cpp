#include "platform/infra/ThreadManager.h"

#include "platform/infra/ThreadInternal.h"
#include "platform/infra/Time.h"
#include "platform/infra/Version.h"

namespace Norvale::Infra {

void ThreadInternal::setName(const char* text) {
    std::lock_guard lock(mutex);
    name = std::string_view(text ? text : "Nonamed").substr(0, 31);
}

std::string ThreadInternal::copyName() {
    std::lock_guard lock(mutex);
    return name;
}

void ThreadInternal::setDeadline(uint64_t ms) {
    std::lock_guard lock(mutex);
    deadline = ms;
}

bool ThreadInternal::isTimeout() {
    std::lock_guard lock(mutex);
    return deadline != 0 && deadline < CTime::getCurrentMilliSecond();
}

ThreadManagerInternal* ThreadManagerInternal::instance() {
    static constinit Singleton<ThreadManagerInternal> s_instance;
    return s_instance.instance();
}

ThreadManagerInternal::ThreadManagerInternal() {
    CVersion("Infra", 1, 0, 0, "295205M", "Sep 17 2015").print();
    LOG_OBJECT(logLevelTrace, "libInfra", "CThreadManager::CThreadManager()>>>>>>>>>\n");
}

void ThreadManagerInternal::addThread(ThreadInternal& thread) {
    std::lock_guard lock(m_mutex);
    m_threads.push_back(&thread);
}

void ThreadManagerInternal::removeThread(ThreadInternal& thread) {
    std::lock_guard lock(m_mutex);
    std::erase(m_threads, &thread);
}

CThreadManager* CThreadManager::instance() {
    static constinit Singleton<CThreadManager> s_instance;
    return s_instance.instance();
}

void CThreadManager::registerMainThread() {
    ThreadManagerInternal::instance()->mainThread = CThread::getCurrentThreadID();
}

bool CThreadManager::hasThread(int tid) {
    CString name;
    return getThreadNameByID(tid, name);
}

bool CThreadManager::getThreadNameByID(int tid, CString& name) {
    return ThreadManagerInternal::instance()->visitThreads([&](ThreadInternal& thread) {
        if (thread.owner.getThreadID() != tid) return false;
        name = thread.copyName();
        return true;
    });
}

void CThreadManager::dumpThreads() {
    constexpr const char* kLine = "%24s   %8d  %3d  %s\n";
    std::vector<std::string> lines;
    auto& manager = *ThreadManagerInternal::instance();
    manager.visitThreads([&](ThreadInternal& thread) {
        char line[127];
        snprintf(line, sizeof line, kLine, thread.copyName().c_str(), thread.owner.getThreadID(),
                 thread.priority, thread.isTimeout() ? "Timeout" : "Normal");
        lines.push_back(line);
        return false;
    });

    auto print = [](const char* text) { logLibName(logLevelInfo, "libInfra", "%s", text); };
    print("Threads:\n");
    print("               Name            TID  Prior State\n");
    print("_______________________________________________________\n");
    logLibName(logLevelInfo, "libInfra", kLine, "Main", manager.mainThread.load(),
               CThread::kPriorityNormal, "Normal");
    for (const std::string& line : lines) print(line.c_str());
    print("\n");
}

bool CThreadManager::getTimeOutThreads(std::string& names) {
    names.clear();
    ThreadManagerInternal::instance()->visitThreads([&](ThreadInternal& thread) {
        if (thread.isTimeout())
            names += thread.copyName() + "(" + std::to_string(thread.owner.getThreadID()) + ")";
        return false;
    });
    return !names.empty();
}

}  // namespace Norvale::Infra
