// Logarch, the log archiver: packs the logs of past days, as Logarch.xml in the current folder
// tells it.
#include <signal.h>

#include "platform/windows/ProgramStart.h"
#include "tools/logarch/Backup.h"
#include "tools/logarch/CrashMode.h"

int main() {
    windows::prepareProgram();
    signal(SIGPIPE, SIG_IGN);  // nobody may read what it prints
    InstallCrashMode(true);
    RunBackupLoop();
}
