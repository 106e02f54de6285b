#include <cstdlib>

#include "storage/client/api/ZelkFileSystem.h"

using namespace Norvale::ZELK;

// A program that ends with a global file system, a lost one and open files: it must do so cleanly,
// whoever is destroyed first. Its argument is the port of a catalog with the bucket "b".
static CZFileSystem s_fileSystem;
static CFile s_file;

int main(int, char** argv) {
    Config config{.address = "127.0.0.1",
                  .port = static_cast<uint32_t>(atoi(argv[1])),
                  .userName = "admin",
                  .password = "secret"};
    auto* lost = new CZFileSystem;
    if (!s_fileSystem.initialize(config) || !lost->initialize(config)) return 2;
    s_file = s_fileSystem.create("b/global", 4, 2, true);
    auto* lostFile = new CFile(lost->create("b/lost", 4, 2, true));
    auto* lostReader = new CFile(lost->open("b/there", FileModeRead));
    char buffer[100] = {};
    if (s_file.write(buffer, sizeof buffer) < 0 || lostFile->write(buffer, sizeof buffer) < 0 ||
        lostReader->read(buffer, sizeof buffer) < 0)
        return 3;
    exit(0);
}
