// Writes a seed for the fuzzer of every recorder's stream or file: write_seeds <folder>
#include <fstream>

#include "tests/media/avsplit/files/IfvRecording.h"
#include "tests/media/avsplit/vendors/RecordingTable.h"

int main(int, char** arguments) {
    std::vector<Recording> recordings(std::begin(kRecordings), std::end(kRecordings));
    recordings.push_back({"IfvFile", SP_STREAM_TYPE_IFV, kIfvRecording, {}});
    for (const Recording& recording : recordings) {
        std::ofstream seed(std::string(arguments[1]) + '/' + recording.name, std::ios::binary);
        seed << static_cast<char>(recording.type) << '\1' << recording.stream;
        if (!seed.flush()) return 1;
    }
}
