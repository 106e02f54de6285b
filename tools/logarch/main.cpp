// Logarch, the log archiver: packs the logs of past days, as Logarch.xml in the current folder
// tells it.
#include "tools/logarch/Backup.h"
#include "tools/logarch/CrashMode.h"

int main() {
    InstallCrashMode(true);
    RunBackupLoop();
}
