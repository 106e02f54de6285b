// A libFuzzer program over every stream analyzer; scripts/fuzz builds and runs it. The input is the
// stream type, a seed for the cuts, and the stream.
#include <cstdio>
#include <cstdlib>

#include "media/avsplit/Formats.h"
#include "tests/media/avsplit/AnyCut.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 3) return -1;
    const Norvale::Avsplit::Format* format = Norvale::Avsplit::findFormat(data[0]);
    if (!format || !format->make.stream) return -1;
    std::string differences = differencesByCut(data[0], {data + 2, size - 2}, data[1]);
    if (differences.empty()) return 0;
    std::fputs(differences.c_str(), stderr);
    std::abort();
}
