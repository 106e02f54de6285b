// batchrun FILE [ARGUMENT...]: runs a .bat file of the Windows programs in the current folder.
// The scripts that it knows read no arguments.
#include <stdio.h>

#include <string>

#include "platform/windows/Paths.h"
#include "platform/windows/ProgramStart.h"
#include "platform/windows/batch/BatchRunner.h"

int main(int count, char** arguments) {
    windows::prepareProgram();
    if (count < 2) {
        fprintf(stderr, "Usage: batchrun FILE [ARGUMENT...]\n");
        return 1;
    }
    std::string script;
    if (!windows::readFileWhole(arguments[1], script)) {
        fprintf(stderr, "%s can't be read\n", arguments[1]);
        return 1;
    }
    return windows::runBatch(script);
}
