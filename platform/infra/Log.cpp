#include "platform/infra/Log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/infra/KeepErrno.h"
#include "platform/infra/LogLine.h"
#include "platform/infra/Time.h"

namespace Norvale::Infra {
namespace {

struct LevelStyle {
    int colour;
    const char* tag;         // of the level functions
    const char* libraryTag;  // of logLibName
};
constexpr LevelStyle kStyles[] = {
    {},
    {35, "fatal ", "fatal "},
    {31, "error ", "error "},
    {33, "warn  ", "warn "},
    {32, "info  ", "info "},
    {37, "trace ", "trace "},
    {36, "debug ", "debug "},
};

constinit std::atomic<int> s_printLevel{logLevelWarn};
constinit std::atomic<PrintOptions> s_options{PrintOptions()};
constinit std::atomic<bool> s_atLineStart{true};
constinit std::atomic<bool> s_colourReset{true};

struct Receivers {
    LogPrinter printer;
    std::vector<LogHook> hooks;
};

// Who receives the pieces. A change replaces the whole record; a printing thread keeps the one
// that it found, so receivers are called without a lock.
class ReceiverTable {
  public:
    static ReceiverTable& instance() {
        static ReceiverTable& table = *new ReceiverTable;  // lines are printed until the very end
        return table;
    }

    std::shared_ptr<const Receivers> current() {
        std::lock_guard lock(m_mutex);
        return m_current;
    }

    // `change` gets a copy and returns whether that copy shall be used.
    template <class Change>
    bool replace(Change change) {
        std::lock_guard lock(m_mutex);
        auto next = std::make_shared<Receivers>(*m_current);
        if (!change(*next)) return false;
        m_current = std::move(next);
        return true;
    }

  private:
    std::mutex m_mutex;
    std::shared_ptr<const Receivers> m_current = std::make_shared<Receivers>();
};

void deliver(const char* piece) {
    auto receivers = ReceiverTable::instance().current();
    if (receivers->printer.empty())
        fputs(piece, stdout);
    else
        receivers->printer(piece);
    for (const LogHook& hook : receivers->hooks) hook(piece);
}

// What stands in front of a line's first piece. Returns its length; `size` is always enough.
size_t formatFront(char* room, size_t size, const char* library, const LevelStyle& style,
                   const PrintOptions& options) {
    int length = 0;
    if (!options.noTimeStamp) {
        CTime now = CTime::getCurrentTime();
        length = snprintf(room, size, "%02d:%02d:%02d|", now.hour, now.minute, now.second);
    }
    if (library && !options.noLibName)
        length += snprintf(room + length, size - length, "[%.16s] ", library);
    if (!options.noLevelTag)
        length +=
            snprintf(room + length, size - length, "%s", library ? style.libraryTag : style.tag);
    return static_cast<size_t>(length);
}

}  // namespace

int Detail::printPiece(int level, const char* library, const char* format, va_list arguments) {
    if (level < logLevelFatal || level > logLevelDebug || !isLevelPrinted(level)) return 0;
    const KeepErrno keep;  // callers log a failed call and then act on its error number
    const LevelStyle& style = kStyles[level];
    const PrintOptions options = s_options.load(std::memory_order_relaxed);

    constexpr size_t kLineSize = 8192;
    constexpr size_t kRoom = kLineSize - 1;
    char line[kRoom];
    size_t length = 0;
    if (s_atLineStart.load(std::memory_order_relaxed)) {
        if (!options.noColor) {
            printf("\033[%d;40m", style.colour);
            s_colourReset.store(false, std::memory_order_relaxed);
        }
        length = formatFront(line, kRoom, library, style, options);
    }
    int textLength = vsnprintf(line + length, kRoom - length, format, arguments);
    if (textLength < 0) line[length] = '\0';  // the text cannot be expressed in this locale
    length += static_cast<size_t>(std::max(textLength, 0));
    deliver(line);

    bool ended = length >= kLineSize || (length > 0 && length < kRoom && line[length - 1] == '\n');
    s_atLineStart.store(ended, std::memory_order_relaxed);
    if (ended && (!options.noColor || !s_colourReset.load(std::memory_order_relaxed))) {
        fputs("\033[0m", stdout);
        s_colourReset.store(true, std::memory_order_relaxed);
    }
    return static_cast<int>(length);
}

int logFatal(const char* format, ...) {
    PRINT_PIECE(logLevelFatal, nullptr);
}
int logError(const char* format, ...) {
    PRINT_PIECE(logLevelError, nullptr);
}
int logWarn(const char* format, ...) {
    PRINT_PIECE(logLevelWarn, nullptr);
}
int logInfo(const char* format, ...) {
    PRINT_PIECE(logLevelInfo, nullptr);
}
int logTrace(const char* format, ...) {
    PRINT_PIECE(logLevelTrace, nullptr);
}
int logDebug(const char* format, ...) {
    PRINT_PIECE(logLevelDebug, nullptr);
}

int logLibName(int level, const char* library, const char* format, ...) {
    PRINT_PIECE(level, library);
}

void dumpHex(const void* bytes, unsigned long length) {
    constexpr unsigned long kRow = 16;
    auto print = [](const char* format, auto value) {
        logLibName(logLevelTrace, "libInfra", format, value);
    };
    auto data = static_cast<const unsigned char*>(bytes);
    for (unsigned long offset = 0; offset < length; offset += kRow) {
        const unsigned char* row = data + offset;
        const unsigned char* end = row + std::min(kRow, length - offset);
        print("%p: ", static_cast<const void*>(row));
        for (auto byte = row; byte < end; byte++) print("%02x ", *byte);
        print("%s", "  ");
        for (auto byte = row; byte < end; byte++)
            print("%c", *byte >= ' ' && *byte <= 'z' ? *byte : '.');
        print("%s", "\n");
        if (offset % 512 == 0) print("%s", "\n");
    }
}

void setPrintLogLevel(int level) {
    s_printLevel.store(level, std::memory_order_relaxed);
}
bool isLevelPrinted(int level) {
    return level <= s_printLevel.load(std::memory_order_relaxed);
}
void setPrintOptions(PrintOptions options) {
    s_options.store(options, std::memory_order_relaxed);
}

int setLogPrinter(const LogPrinter& printer) {
    ReceiverTable::instance().replace([&](Receivers& receivers) {
        receivers.printer = printer;
        return true;
    });
    return 0;
}

bool attachPrint(const LogHook& hook) {
    return ReceiverTable::instance().replace([&](Receivers& receivers) {
        auto& hooks = receivers.hooks;
        if (std::find(hooks.begin(), hooks.end(), hook) != hooks.end()) return false;
        hooks.push_back(hook);
        return true;
    });
}

bool detachPrint(const LogHook& hook) {
    return ReceiverTable::instance().replace([&](Receivers& receivers) {
        auto& hooks = receivers.hooks;
        auto found = std::find(hooks.begin(), hooks.end(), hook);
        if (found == hooks.end()) return false;
        hooks.erase(found);
        return true;
    });
}

}  // namespace Norvale::Infra
