#pragma once

#include <cstdint>

// Reads the headers of H.265 pictures: size, kind and rate. It decodes nothing.
extern "C" {

struct T_NVPS_INPUT_PARAM {
    uint32_t nStreamBufSize;
    const uint8_t* pStreamBuf;
};

struct T_NVPS_FRAME_INFO {
    int32_t PicWidth;  // as shown; 0 when no parameter set has told it yet
    int32_t PicHeight;
    int32_t Frame_type;  // 2 I, 1 P, 0 B, -1 when the bytes hold no readable picture
    int32_t Frame_rate;  // pictures a second, rounded; 0 when the stream does not tell
};

// A handle keeps the parameter sets of one stream from frame to frame.
void* HevcParserOpen();

// One frame in byte-stream form, with or without parameter sets. Returns 0, or a negative value
// when it holds no picture whose parameter sets are known; size and rate are then those of the
// last sequence parameter set.
int HevcParserOneFrame(void* handle, const T_NVPS_INPUT_PARAM* input, T_NVPS_FRAME_INFO* frame);

void HevcParserClose(void* handle);

}  // extern "C"
