// zezuza, the watchdog: keeps the programs that config.ini in its folder lists running, as a
// service or started by hand.
#include <unistd.h>

#include "platform/crash/CrashDumper.h"
#include "platform/windows/Paths.h"
#include "tools/zezuza/MyService.h"
#include "tools/zezuza/SingleInstance.h"

int main(int count, char** arguments) {
    GetCrashDumper().InstallCrashHandler("stayup", {false, "Start Exception Handling...\n"});
    GetCrashDumper().PreventOtherExceptionHandling();

    std::string folder = windows::programFolder();
    if (chdir(folder.c_str()) != 0) return 1;
    CMyService service(folder);

    CommandLine line = CommandLine::parse(count, arguments);
    SingleInstance instance;
    if (!line.managesService && !instance.acquire(folder)) return 0;
    return service.ParseCommandLine(line) ? 0 : 1;
}
