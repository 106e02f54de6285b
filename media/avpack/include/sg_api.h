#pragma once

/* The C interface of the media packager library libAvpack.
 *
 * A handle is one writer, which turns frames into the bytes of one container:
 *     SG_CreateHandle, SG_CreateHeader, SG_InputFrame for each frame, SG_CreateTailer,
 *     SG_DestroyHandle
 * After SG_CreateTailer a new SG_CreateHeader begins another output.
 *
 * Every byte leaves through the creator's data callback, inside the call that produces it and on
 * the caller's thread, together with the place in the output where it belongs. One thread at a time
 * uses a handle; handles do not disturb one another. Functions return an SG_ERR_TYPE unless they
 * say otherwise. */

#include <stddef.h>
#include <stdint.h>

#define SG_API __attribute__((visibility("default")))

#ifdef __cplusplus
namespace Norvale::Avpack {
extern "C" {
#endif

enum SG_STREAM_TYPE {
    SG_STREAM_TYPE_MP4 = 0,
    SG_STREAM_TYPE_ASF = 1,
    SG_STREAM_TYPE_AVI = 2,
    SG_STREAM_TYPE_NAV = 3, /* the platform's own frame container */
    SG_STREAM_TYPE_FLV = 4,
    SG_STREAM_TYPE_STREAM_ASF = 5,
    SG_STREAM_TYPE_MOV = 6,
    SG_STREAM_TYPE_3GP = 7, /* only through the file packager component */
    SG_STREAM_TYPE_STREAM_FLV = 8,
    SG_STREAM_TYPE_RTP = 9,
    SG_STREAM_TYPE_TS = 10, /* only through the per-frame packager component */
    SG_STREAM_TYPE_PS = 11,
    SG_STREAM_TYPE_MP4_NOSEEK = 12,
    SG_STREAM_TYPE_MKV = 13,
    SG_STREAM_TYPE_MP4_64 = 14,
    SG_STREAM_TYPE_MOV_64 = 15,
    SG_STREAM_TYPE_WAV = 16,
    SG_STREAM_TYPE_NVPS = 17,
    SG_STREAM_TYPE_GAYSPS = 18,
};

enum SG_ERR_TYPE {
    SG_ERR_NOERR = 0,
    SG_ERR_HANDLE_EMPTY = 1,
    SG_ERR_INIT_FAIL = 2,
    SG_ERR_PARAM_ERR = 3,
    SG_ERR_MEMORY_OUT = 4,       /* the frame can't be held; nothing of it was written */
    SG_ERR_ENCODE_UNSUPPORT = 5, /* not in this container; once it has pictures, 0 and no output */
    SG_ERR_EMPTY_POINTER = 6,
};

enum SG_FRAME_TYPE {
    SG_FRAME_TYPE_UNKNOW = 0,
    SG_FRAME_TYPE_VIDEO = 1,
    SG_FRAME_TYPE_AUDIO = 2,
    SG_FRAME_TYPE_EXT = 3, /* private data, whose sub type is the data's own kind */
};

enum SG_FRAME_SUB_TYPE {
    SG_FRAME_SUB_TYPE_I = 0,
    SG_FRAME_SUB_TYPE_P = 1,
    SG_FRAME_SUB_TYPE_B = 2,
    SG_FRAME_SUB_TYPE_JPEG_FRAME = 8,
    SG_FRAME_SUB_TYPE_UNKNOW = 9,
};

enum SG_ENCODE_VIDEO_TYPE {
    SG_ENCODE_VIDEO_UNKNOWN = 0,
    SG_ENCODE_VIDEO_MPEG4 = 1,
    SG_ENCODE_VIDEO_HI_H264 = 2,
    SG_ENCODE_VIDEO_JPEG = 3,
    SG_ENCODE_VIDEO_NV_H264 = 4,
    SG_ENCODE_VIDEO_JPEG2000 = 6,
    SG_ENCODE_VIDEO_AVS = 7,
    SG_ENCODE_VIDEO_STD_H264 = 8,
    SG_ENCODE_VIDEO_MPEG2 = 9,
    SG_ENCODE_VIDEO_VNC = 10,
    SG_ENCODE_VIDEO_SVAC = 11,
    SG_ENCODE_VIDEO_NV_H265 = 12,
    SG_ENCODE_VIDEO_H263 = 35,
    SG_ENCODE_VIDEO_PACKET = 36,
    SG_ENCODE_VIDEO_MSMPEG4V1 = 37,
    SG_ENCODE_VIDEO_MSMPEG4V2 = 38,
    SG_ENCODE_VIDEO_MSMPEG4V3 = 39,
    SG_ENCODE_VIDEO_WMV1 = 40,
    SG_ENCODE_VIDEO_WMV2 = 41,
    SG_ENCODE_VIDEO_HIK_H264 = 129,
    SG_ENCODE_VIDEO_HIK_HKH4 = 130,
};

enum SG_ENCODE_AUDIO_TYPE {
    SG_ENCODE_AUDIO_UNKNOWN = 0,
    SG_ENCODE_AUDIO_PCM = 7,
    SG_ENCODE_AUDIO_G729 = 8,
    SG_ENCODE_AUDIO_IMA = 9,
    SG_ENCODE_PCM_MULAW = 10,
    SG_ENCODE_AUDIO_G721 = 11,
    SG_ENCODE_PCM8_VWIS = 12,
    SG_ENCODE_MS_ADPCM = 13,
    SG_ENCODE_AUDIO_G711A = 14,
    SG_ENCODE_AUDIO_AMR = 15,
    SG_ENCODE_AUDIO_PCM16 = 16,
    SG_ENCODE_AUDIO_G711U = 22,
    SG_ENCODE_AUDIO_G723 = 25,
    SG_ENCODE_AUDIO_AAC = 26,
    SG_ENCODE_AUDIO_G726_40 = 27,
    SG_ENCODE_AUDIO_G726_32 = 28,
    SG_ENCODE_AUDIO_G726_24 = 29,
    SG_ENCODE_AUDIO_G726_16 = 30,
    SG_ENCODE_AUDIO_MP2 = 31,
    SG_ENCODE_AUDIO_OGG = 32,
    SG_ENCODE_AUDIO_MP3 = 33,
    SG_ENCODE_AUDIO_G722_1 = 34,
    SG_ENCODE_AUDIO_TALK = 48,
};

enum SG_RTPPARAMTYPE {
    SG_RTP_PARAM_TYPE_PACKAGE = 0, /* SGRtpPackageParam */
};

/* A picture made of blocks, block_n in a row and block_m in a column */
typedef struct SGBlockInfo {
    int16_t left;
    int16_t top;
    int16_t right;
    int16_t bottom;
    int32_t offset; /* where the block's data starts in the frame */
    int32_t reserved;
} SGBlockInfo;

typedef struct SGSplitInfo {
    int32_t flag; /* 0: the picture is one piece */
    int32_t block_n;
    int32_t block_m;
    SGBlockInfo* pblock;
} SGSplitInfo;

/* One picture, one block of audio or one block of private data. H.264 and H.265 come with start
 * codes, AAC with ADTS headers. */
typedef struct SGFrameInfo {
    uint32_t struct_size; /* sizeof(SGFrameInfo) */
    uint8_t* frame_pointer;
    uint32_t frame_size;
    uint32_t frame_type;     /* SG_FRAME_TYPE */
    uint32_t frame_sub_type; /* SG_FRAME_SUB_TYPE, or the private data's kind */
    uint32_t frame_encode;   /* SG_ENCODE_VIDEO_TYPE or SG_ENCODE_AUDIO_TYPE */
    uint32_t frame_time;     /* ms; 0: the writer derives one, but RTP needs it */
    uint32_t frame_data;     /* wall clock, seconds since 1970; 0: the writer's clock */
    uint32_t width;
    uint32_t heigth;
    uint32_t frame_rate;
    uint32_t deinter_lace;
    uint32_t sample_rate;
    uint32_t bit_per_sample;
    uint32_t channels;
    SGSplitInfo split_info;
    uint32_t rotation_angle;
    uint16_t company_type; /* another maker's stream: its code and header length */
    uint16_t _3rdstream_header_length;
    uint32_t bit_rate; /* audio, bits per second */
} SGFrameInfo;

/* One piece of output. The bytes are the writer's and good during the callback only. Who can't take
 * a piece of a file, as on a full disk, lowers data_size: then the frame counts as not written, and
 * the tailer still completes the file as it is. */
typedef struct SGOutputData {
    uint32_t struct_size;
    uint8_t* data_pointer;
    int32_t data_size;
    int32_t offset_type; /* the position counts from: 0 start, 1 current position, 2 end */
    uint32_t offset_pos;
    int64_t offset_pos64;
} SGOutputData;

typedef struct SGVideoInfo {
    int32_t bVideo;
    int32_t videoencode;
    int32_t width;
    int32_t height;
    int32_t framerate;
} SGVideoInfo;

typedef struct SGAudioInfo {
    int32_t bAudio;
    int32_t audioencode;
    int32_t channels;
    int32_t sampledepth;
    int32_t samplerate;
} SGAudioInfo;

typedef struct SGHeaderInfo {
    SGVideoInfo video;
    SGAudioInfo audio;       /* ASF streams: the sound that will come, if pictures come first */
    uint32_t pre_header_len; /* MP4 family: bytes to keep free near the start for the index */
    uint32_t struct_size;
} SGHeaderInfo;

typedef struct SGTailerInfo {
    uint32_t struct_size;
} SGTailerInfo;

/* All packets of a writer have one SSRC and one payload type. Receivers outside the platform take
 * sound for pictures then, and need a writer for each. */
typedef struct SGRtpPackageParam {
    uint32_t struct_size;
    uint32_t max_packet_length;
    uint32_t sequence_number; /* set: of the next packet; got: of the last one */
    uint32_t timestamp;
    uint32_t ssrc;
    uint32_t audio_sample; /* ticks a second of sound; while 0, its time stands still */
    uint32_t payload_type;
    uint8_t* extension_data; /* header extension of every packet */
    uint32_t extension_data_length;
    uint8_t* custom_data; /* written in front of every packet; at most 127 bytes */
    uint32_t custom_data_length;
    uint32_t rtp_output_all_flag; /* 1: one callback for all packets of a frame */
} SGRtpPackageParam;

typedef void* (*SGMalloc_t)(int size);
typedef void (*SGFree_t)(void* block, int size); /* `size` as it was asked for */
typedef void (*SGDataCB_t)(SGOutputData* output, void* user);

/* Members left null take their default: the library's own memory, and output that is dropped. */
typedef struct SGCreateParam {
    uint32_t struct_size;
    void* user;
    SGMalloc_t sg_malloc;
    SGFree_t sg_free;
    SGDataCB_t sg_datacb;
} SGCreateParam;

/* A handle, or null for a type without one. `param` may be null. */
SG_API void* SG_CreateHandle(unsigned int type, const SGCreateParam* param);
SG_API int SG_DestroyHandle(void* handle);

/* `header` and `tailer` may be null, but for RTP. */
SG_API int SG_CreateHeader(void* handle, const SGHeaderInfo* header);
SG_API int SG_InputFrame(void* handle, const SGFrameInfo* frame);
SG_API int SG_CreateTailer(void* handle, const SGTailerInfo* tailer);

/* MP4 family: the index as it stands, to save a file whose writing breaks off. Returns its size; 0
 * when there is none. It stays readable until the next call. */
SG_API int SG_GetBackup(void* handle, SGOutputData* output);

/* RTP: an SGRtpPackageParam. Other writers have no parameters, which is no error: `*size` is 0. */
SG_API int SG_GetParam(void* handle, unsigned int type, void* param, unsigned int* size);
SG_API int SG_SetParam(void* handle, unsigned int type, const void* param, unsigned int size);

#ifdef __cplusplus
}

/* The records cross library boundaries: their layout is fixed. */
static_assert(sizeof(SGBlockInfo) == 16 && sizeof(SGFrameInfo) == 112);
static_assert(offsetof(SGFrameInfo, split_info) == 72 && offsetof(SGFrameInfo, bit_rate) == 104);
static_assert(sizeof(SGOutputData) == 40 && offsetof(SGOutputData, offset_pos64) == 32);
static_assert(sizeof(SGHeaderInfo) == 48 && sizeof(SGTailerInfo) == 4);
static_assert(sizeof(SGRtpPackageParam) == 64 && sizeof(SGCreateParam) == 40);

}  // namespace Norvale::Avpack
#endif
