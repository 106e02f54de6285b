#include "storage/protocol/runtime/ProcessState.h"

#include <cxxabi.h>
#include <execinfo.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>

#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {
namespace {

// `text` is what backtrace_symbols gives: "module(symbol+offset) [address]".
void printFrame(std::string_view text) {
    const size_t bracket = text.find('[');
    const size_t open = text.find('(');
    const size_t plus = text.find('+', open);  // a module's name may hold one too
    std::string symbol;
    if (plus != text.npos) symbol = text.substr(open + 1, plus - open - 1);
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> demangled(
        abi::__cxa_demangle(symbol.c_str(), nullptr, nullptr, &status), free);
    const std::string module(text.substr(0, open != text.npos ? open : bracket));
    const std::string address(bracket != text.npos ? text.substr(bracket) : "");
    zelkLogFatal("#%d,%s %s %s\n", 0, module.c_str(), demangled ? demangled.get() : symbol.c_str(),
                 address.c_str());
}

using File = std::unique_ptr<FILE, int (*)(FILE*)>;

File openProcessFile(const char* name, std::string& path) {
    path = "/proc/" + std::to_string(getpid()) + "/" + name;
    File file(fopen(path.c_str(), "re"), fclose);
    if (!file) zelkLogFatal("#%d,open %s failed\n", 0, path.c_str());
    return file;
}

}  // namespace

void printStackTrace(std::span<void* const> frames) {
    zelkLogFatal("#%d,Stack Trace:\n", 0);
    const std::unique_ptr<char*, void (*)(void*)> texts(
        backtrace_symbols(frames.data(), static_cast<int>(frames.size())), free);
    if (!texts) {
        zelkLogFatal("#%d,Unknown error: backtrace_symbols returned NULL", 0);
        return;
    }
    for (size_t i = 0; i < frames.size(); i++) printFrame(texts.get()[i]);
}

void printProcessMaps() {
    zelkLogFatal("#%d,Memory Map:\n", 0);
    std::string path;
    const File maps = openProcessFile("maps", path);
    char line[1024];
    while (maps && fgets(line, sizeof line, maps.get())) zelkLogFatal("#%d,%s", 0, line);
}

bool isJavaProc() {
    std::string path;
    const File status = openProcessFile("status", path);
    char line[1023] = "";
    if (!status || !fgets(line, sizeof line, status.get())) return false;
    zelkLogDebug("First line of %s: %s", path.c_str(), line);
    char name[sizeof line] = "";
    sscanf(line, "%*s %s", name);
    zelkLogInfo("Proc Name: %s, Proc Id: %u\n", name, static_cast<unsigned>(getpid()));
    return strncmp(name, "java", 4) == 0;
}

}  // namespace Norvale::ZELK
