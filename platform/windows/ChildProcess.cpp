#include "platform/windows/ChildProcess.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <mutex>

namespace windows {
namespace {

struct Abandoned {
    std::mutex lock;
    std::vector<pid_t> ids;
};

Abandoned& abandoned() {
    static Abandoned& instance = *new Abandoned;
    return instance;
}

// What posix_spawn does in the child before the program begins.
class SpawnSettings {
  public:
    explicit SpawnSettings(const Launch& launch) {
        posix_spawnattr_init(&attributes);
        posix_spawn_file_actions_init(&actions);

        sigset_t signals;
        sigemptyset(&signals);
        posix_spawnattr_setsigmask(&attributes, &signals);
        sigfillset(&signals);
        posix_spawnattr_setsigdefault(&attributes, &signals);
        posix_spawnattr_setflags(
            &attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
        if (!launch.folder.empty())
            posix_spawn_file_actions_addchdir_np(&actions, launch.folder.c_str());
        if (launch.silent)
            for (int descriptor : {0, 1, 2})
                posix_spawn_file_actions_addopen(&actions, descriptor, "/dev/null", O_RDWR, 0);
        const int given[] = {launch.input, launch.output, launch.errors};
        for (int target : {0, 1, 2}) {
            if (given[target] < 0) continue;
            // One below 3 would be replaced before its turn comes.
            copies[target] = fcntl(given[target], F_DUPFD_CLOEXEC, 3);
            if (copies[target] < 0) error = errno;
            posix_spawn_file_actions_adddup2(&actions, copies[target], target);
        }
        posix_spawn_file_actions_addclosefrom_np(&actions, 3);
    }
    ~SpawnSettings() {
        for (int copy : copies)
            if (copy >= 0) close(copy);
        posix_spawnattr_destroy(&attributes);
        posix_spawn_file_actions_destroy(&actions);
    }
    SpawnSettings(const SpawnSettings&) = delete;
    SpawnSettings& operator=(const SpawnSettings&) = delete;

    posix_spawnattr_t attributes;
    posix_spawn_file_actions_t actions;
    int error = 0;

  private:
    int copies[3] = {-1, -1, -1};
};

int exitCode(pid_t id) {
    int status = 0;
    while (waitpid(id, &status, 0) < 0)
        if (errno != EINTR) return -1;
    return WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
}

}  // namespace

std::optional<ChildProcess> ChildProcess::start(const Launch& launch) {
    reap();
    std::vector<char*> arguments{const_cast<char*>(launch.program.c_str())};
    for (const std::string& argument : launch.arguments)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);

    SpawnSettings settings(launch);
    pid_t id = 0;
    int error = settings.error;
    if (error == 0)
        error = posix_spawn(&id, launch.program.c_str(), &settings.actions, &settings.attributes,
                            arguments.data(), environ);
    if (error == ENOEXEC) {
        arguments.insert(arguments.begin(), const_cast<char*>("/bin/sh"));
        error = posix_spawn(&id, "/bin/sh", &settings.actions, &settings.attributes,
                            arguments.data(), environ);
    }
    if (error != 0) {
        errno = error;
        return std::nullopt;
    }
    return ChildProcess(id);
}

std::optional<int> ChildProcess::run(Launch launch, std::string* output) {
    int ends[2] = {-1, -1};
    if (output) {
        if (pipe2(ends, O_CLOEXEC) != 0) return std::nullopt;
        launch.output = launch.errors = ends[1];
        output->clear();
    }
    std::optional<ChildProcess> child = start(launch);
    if (output) {
        close(ends[1]);
        char block[4096];
        for (ssize_t count; (count = read(ends[0], block, sizeof block)) != 0;) {
            if (count > 0)
                output->append(block, static_cast<size_t>(count));
            else if (errno != EINTR)
                break;
        }
        close(ends[0]);
    }
    if (!child) return std::nullopt;
    return child->wait();
}

void ChildProcess::reap() {
    Abandoned& list = abandoned();
    std::lock_guard guard(list.lock);
    std::erase_if(list.ids, [](pid_t id) { return waitpid(id, nullptr, WNOHANG) != 0; });
}

ChildProcess::~ChildProcess() {
    if (m_id == 0) return;
    Abandoned& list = abandoned();
    std::lock_guard guard(list.lock);
    list.ids.push_back(m_id);
}

int ChildProcess::wait() {
    return exitCode(std::exchange(m_id, 0));
}

}  // namespace windows
