#include "platform/kbl/Log.h"

#include <stdarg.h>
#include <stdio.h>
#include <syslog.h>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <string>
#include <string_view>

namespace kbl {
namespace {

std::atomic<bool> toStderr{false};
std::atomic<bool> toSyslog{false};

// Never destroyed: other threads may log until the process has ended.
struct Library {
    std::mutex lock;
    int users = 0;
    std::string name;  // the system log keeps a pointer to it
};

Library& library() {
    static Library& instance = *new Library;
    return instance;
}

int systemPriority(int level) {
    constexpr int kPriorities[] = {LOG_CRIT, LOG_ERR, LOG_WARNING, LOG_NOTICE, LOG_INFO};
    return level > 4 ? LOG_DEBUG : kPriorities[std::max(level, 0)];
}

std::string formatted(const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    int length = vsnprintf(nullptr, 0, format, arguments);
    std::string text(static_cast<size_t>(std::max(length, 0)), '\0');
    vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    return text;
}

}  // namespace

int DBaseLib::Init(const char* logName) {
    Library& self = library();
    std::lock_guard guard(self.lock);
    ++self.users;
    if (self.name.empty() && logName && *logName) {
        self.name = logName;
        openlog(self.name.c_str(), LOG_PID, LOG_USER);
    }
    return 0;
}

void DBaseLib::Uninit() {
    Library& self = library();
    std::lock_guard guard(self.lock);
    if (self.users == 0 || --self.users > 0) return;
    closelog();
    openlog(nullptr, 0, LOG_USER);
    self.name.clear();
}

void DPrintLog::SetStderr(bool on) {
    toStderr = on;
}
void DPrintLog::SetSyslog(bool on) {
    toSyslog = on;
}

void DPrintLog::Log(const char* file, int line, const char* function, const char* module, int level,
                    const char* format, ...) {
    if (!toStderr && !toSyslog) return;
    va_list arguments;
    va_start(arguments, format);
    std::string text = formatted(format, arguments);
    va_end(arguments);

    // Callers end or begin their texts with line ends of their own; here one call is one line.
    constexpr std::string_view kLineEnds = "\r\n";
    text.erase(0, text.find_first_not_of(kLineEnds));
    text.erase(text.find_last_not_of(kLineEnds) + 1);

    std::string_view source(file);
    source.remove_prefix(source.find_last_of("/\\") + 1);
    std::string message(source);
    message.append(":").append(std::to_string(line)).append(" ").append(function).append(" ");
    if (*module) message.append(module).append(" ");
    message += text;
    if (toSyslog) syslog(systemPriority(level), "%s", message.c_str());
    message += '\n';
    if (toStderr) fwrite(message.data(), 1, message.size(), stderr);
}

}  // namespace kbl
