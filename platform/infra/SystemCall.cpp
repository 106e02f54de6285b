#include "platform/infra/SystemCall.h"

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

#include "platform/infra/File.h"
#include "platform/infra/Log.h"

namespace Norvale::Infra {
namespace {

// Whether only root and our user can put something else there.
bool isOurs(const char* path, mode_t type) {
    struct stat status {};
    return lstat(path, &status) == 0 && (status.st_mode & S_IFMT) == type &&
           (status.st_uid == 0 || status.st_uid == geteuid()) &&
           (status.st_mode & (S_IWGRP | S_IWOTH)) == 0;
}

// A program that closes the descriptors which the child would inherit, and then runs the program
// named by its argument 0. Null when there is none.
const char* findHelper() {
    constexpr const char* kInstalled = "/usr/bin/NorvaleExec";
    constexpr const char* kBeside = "./NorvaleExec";
    if (CFile::access(kInstalled, F_OK)) return kInstalled;
    if (CFile::access(kBeside, F_OK) && isOurs(".", S_IFDIR) && isOurs(kBeside, S_IFREG))
        return kBeside;
    logLibName(logLevelError, "libInfra",
               "linux_system %s don't exsit, use standard exec, risk : inherited fd not closed, "
               "please contact component developer, line : %d\n",
               kInstalled, __LINE__);
    return nullptr;
}

}  // namespace

int systemCall(const char* command) {
    if (!command) return 1;
    const char* const helper = findHelper();
    const pid_t child = vfork();
    if (child < 0) {
        logLibName(logLevelError, "libInfra", "vfork() failed>>>>\n");
        return -1;
    }
    if (child == 0) {
        if (helper)
            execl(helper, "/bin/sh", "sh", "-c", command, nullptr);
        else
            execl("/bin/sh", "sh", "-c", command, nullptr);
        _exit(127);
    }
    int status = -1;
    while (waitpid(child, &status, 0) < 0)
        if (errno != EINTR) return -1;
    return status;
}

long getCurrectProcessID() {
    return getpid();
}

}  // namespace Norvale::Infra

int systemCall(const char* command) {
    return Norvale::Infra::systemCall(command);
}
