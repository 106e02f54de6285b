#include "tools/zezuza/SingleInstance.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <thread>

SingleInstance::~SingleInstance() {
    if (m_lock >= 0) close(m_lock);
}

// The lock stands on the folder itself: whatever user runs the watchdog can take it, it needs
// no file, and the system frees it when the process dies.
bool SingleInstance::acquire(const std::string& folder, int tries,
                             std::chrono::milliseconds pause) {
    m_lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (m_lock < 0) return false;
    for (; tries > 0; --tries) {
        if (flock(m_lock, LOCK_EX | LOCK_NB) == 0) return true;
        if (errno != EWOULDBLOCK) return false;
        std::this_thread::sleep_for(pause);
    }
    return false;
}
