#include "platform/windows/ProgramStart.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

namespace windows {

void prepareProgram() {
    // A new file takes the lowest number that is free.
    int file = open("/dev/null", O_RDWR);
    while (file >= 0 && file <= STDERR_FILENO) file = open("/dev/null", O_RDWR);
    if (file >= 0) close(file);
    signal(SIGCHLD, SIG_DFL);
}

}  // namespace windows
