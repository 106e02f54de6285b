#pragma once

#include <stdint.h>

/* Reads the headers of an H.264 byte stream, and writes retimed sequence headers and pictures that
 * repeat the one before them. Functions return a negative value on failure and say why on standard
 * output. One thread at a time uses a handle; handles do not disturb one another. */

#define NALKIT_API __attribute__((visibility("default")))

#ifdef __cplusplus
extern "C" {
#endif

typedef struct NVSP_INPUT_PARAM {
    uint8_t* pstream; /* bytes to parse, which are left as they are; or where to write */
    int32_t stream_len;
    int32_t frame_rate; /* only H264_Enc_Iframe reads it */
} NVSP_INPUT_PARAM;

typedef struct NVSP_FRAME_INFO {
    int32_t width; /* as shown */
    int32_t height;
    int32_t frame_type;        /* 0 when a sequence parameter set came with the frame, else 1 */
    int32_t frame_length;      /* where the next frame begins; 0 after an error */
    int32_t frame_rate;        /* 0 while no parameter set has told it */
    int32_t ref_frame_count;   /* how many reference frames the stream may use */
    int32_t picture_structure; /* 1 top field, 2 bottom field, 3 frame */
    int32_t org_width;         /* as coded, in whole macroblocks */
    int32_t org_height;
    /* The latest parameter sets, without start code, header byte and emulation prevention. They
     * belong to the handle and stay readable until its next call. */
    const uint8_t* sps;
    const uint8_t* pps;
    int32_t sps_len;
    int32_t pps_len;
} NVSP_FRAME_INFO;

/* NULL when memory runs out. A handle keeps the parameter sets of one stream. */
NALKIT_API void* H264_Parser_Open(void);

/* Reads the first frame of a buffer, which begins with the frame's first unit: a frame or a top
 * field with the bottom field behind it. Fills `frame` from what is known, also after an error. */
NALKIT_API int H264_Parser_Start(void* handle, const NVSP_INPUT_PARAM* input,
                                 NVSP_FRAME_INFO* frame);

/* Where the latest picture stands in the order in which pictures are shown: a number that grows
 * from one to the next. Fails, without a word, where the stream doesn't tell. */
NALKIT_API int H264_Parser_Display_Place(const void* handle, int64_t* place);

NALKIT_API void H264_Parser_Close(void* handle);

NALKIT_API const char* H264_Parser_lib_get_version(void);

/* Writes the sequence parameter set in use, timed for param->frame_rate frames a second, to
 * param->pstream, which holds 64,000 bytes. Returns the bytes written. */
NALKIT_API int H264_Enc_Iframe(void* handle, const NVSP_INPUT_PARAM* param);

/* Writes a picture that repeats the reference picture before it: a frame, or as many fields as the
 * latest H264_Parser_Start read. `out` holds 4 * width * height + 5 bytes. Returns the bytes
 * written. */
NALKIT_API int H264_Enc_Double_Frame(void* handle, uint8_t* out);

#ifdef __cplusplus
}

static_assert(sizeof(NVSP_INPUT_PARAM) == 16 && sizeof(NVSP_FRAME_INFO) == 64);
#endif
