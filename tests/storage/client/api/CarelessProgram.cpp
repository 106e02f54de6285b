#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "storage/client/include/ZelkFileSystem.h"

using namespace Norvale::ZELK;

// A program that ends with a global file system, a lost one and open files: it must do so cleanly,
// whoever is destroyed first, and so must a child that it forks. Its arguments are the port of a
// catalog with the bucket "b", and a word for the names of its files.
static CFile s_lastFile;  // destroyed when the library has ended
static CZFileSystem s_fileSystem;
static CFile s_file;

int main(int, char** argv) {
    Config config{.address = "127.0.0.1",
                  .port = static_cast<uint32_t>(atoi(argv[1])),
                  .userName = "admin",
                  .password = "secret"};
    auto* lost = new CZFileSystem;
    uint32_t timeout = 2000;
    for (CZFileSystem* each : {&s_fileSystem, lost})
        each->setOption(zelkOptTimeout, &timeout, sizeof timeout);
    if (!s_fileSystem.initialize(config) || !lost->initialize(config)) return 2;
    const std::string name = std::string("b/") + argv[2];
    s_lastFile = s_fileSystem.create((name + "last").c_str(), 4, 2, true);
    s_file = s_fileSystem.create((name + "global").c_str(), 4, 2, true);
    auto* lostFile = new CFile(lost->create((name + "lost").c_str(), 4, 2, true));
    auto* lostReader = new CFile(lost->open("b/there", FileModeRead));
    char buffer[100] = {};
    if (s_lastFile.write(buffer, sizeof buffer) < 0 || s_file.write(buffer, sizeof buffer) < 0 ||
        lostFile->write(buffer, sizeof buffer) < 0 || lostReader->read(buffer, sizeof buffer) < 0)
        return 3;

    const pid_t child = fork();
    if (child == 0) exit(0);
    int status = 0;
    if (waitpid(child, &status, 0) != child || status != 0) return 4;
    exit(0);
}
