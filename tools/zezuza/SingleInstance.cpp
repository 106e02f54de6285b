#include "tools/zezuza/SingleInstance.h"

#include <fcntl.h>
#include <stdio.h>
#include <string.h>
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
    int error = m_lock < 0 ? errno : EWOULDBLOCK;
    for (; error == EWOULDBLOCK && tries > 0; --tries) {
        if (flock(m_lock, LOCK_EX | LOCK_NB) == 0) return true;
        error = errno;
        std::this_thread::sleep_for(pause);
    }
    fprintf(
        stderr, "The watchdog can't lock %s: %s\n", folder.c_str(),
        error == EWOULDBLOCK ? "another process holds it, which lslocks shows" : strerror(error));
    return false;
}
