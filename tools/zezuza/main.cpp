// zezuza, the watchdog: keeps the programs that config.ini in its folder lists running, as a
// service or started by hand.
#include <signal.h>
#include <stdio.h>
#include <unistd.h>

#include "platform/crash/CrashDumper.h"
#include "platform/windows/Paths.h"
#include "platform/windows/ProgramStart.h"
#include "tools/zezuza/MyService.h"
#include "tools/zezuza/SingleInstance.h"
#include "tools/zezuza/TrayIcon.h"

int main(int count, char** arguments) {
    windows::prepareProgram();
    if (TrayIcon::isWanted(count, arguments))
        return TrayIcon::run(windows::programFolder(), arguments[2]);
    signal(SIGPIPE, SIG_IGN);  // nobody may read what it prints
    GetCrashDumper().InstallCrashHandler("stayup", {false, "Start Exception Handling...\n"});
    GetCrashDumper().PreventOtherExceptionHandling();

    std::string folder = windows::programFolder();
    if (chdir(folder.c_str()) != 0) return 1;
    CMyService service(folder);

    CommandLine line = CommandLine::parse(count, arguments);
    if (line.action == CommandLine::Action::RunDispatcher && !service.isService()) {
        fputs(kSwitches, stdout);
        return 1;
    }
    SingleInstance instance;
    if (!line.managesService && !instance.acquire(folder)) return 1;
    return service.ParseCommandLine(line) ? 0 : 1;
}
