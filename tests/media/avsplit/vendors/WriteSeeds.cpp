// Writes a seed for the fuzzer of every recorder's stream: write_seeds <folder>
#include <fstream>

#include "tests/media/avsplit/vendors/RecordingTable.h"

int main(int, char** arguments) {
    for (const Recording& recording : kRecordings) {
        std::ofstream seed(std::string(arguments[1]) + '/' + recording.name, std::ios::binary);
        seed << static_cast<char>(recording.type) << '\1' << recording.stream;
        if (!seed.flush()) return 1;
    }
}
