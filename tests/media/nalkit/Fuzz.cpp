// A libFuzzer program; scripts/fuzz builds and runs it. The input is a stream, read frame by frame.
#include "tests/media/nalkit/Helper.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Helper helper;
    for (std::string_view rest(reinterpret_cast<const char*>(data), size); !rest.empty();) {
        helper.parse(rest);
        helper.repeated();
        helper.retimed(25);
        if (helper.frame.frame_length <= 0) break;
        rest.remove_prefix(static_cast<size_t>(helper.frame.frame_length));
    }
    return 0;
}
