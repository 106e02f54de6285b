#pragma once

/* The C interface of the media parser library libAvsplit.
 *
 * A stream parser is fed bytes (SP_ParseData) and gives frames (SP_GetOneFrame). What the pointers
 * of a frame address stays readable until the next SP_ParseData or SP_ClearBuffer on that handle,
 * and, where it lies in the caller's own block, only as long as the caller keeps that block.
 *
 * A file parser indexes a file on a thread of its own and reads single frames back; a frame read
 * back stays readable until the next SP_GetFrameByIndex on that handle.
 *
 * Every function returns an SP_RESULT code unless it says otherwise. Any thread may call any
 * function; one stream parser is used by one thread at a time. */

#include <stddef.h>
#include <stdint.h>

#define SP_API __attribute__((visibility("default")))

#ifdef __cplusplus
extern "C" {
#endif

/* Results */
enum SP_RESULT {
    SP_SUCCESS = 0,
    SP_ERROR_INVALID_HANDLE = 1,
    SP_ERROR_FILE_TYPE_NOSUPPORT = 2,
    SP_ERROR_STREAM_NOSUPPORT = 3,
    SP_ERROR_THREAD_CREATE_FAILED = 4,
    SP_ERROR_THREAD_CLOSE_FAILED = 5,
    SP_ERROR_PARAMETER = 6,
    SP_ERROR_INDEX_OUTOFRANGE = 7,
    SP_ERROR_FILE_SIZE_ZERO = 8,
    SP_ERROR_BAD_FORMATTED = 9,
    SP_ERROR_FILE_READ = 10,
    SP_ERROR_FILE_OPEN = 11,
    SP_ERROR_BUFFER_OVERFLOW = 12,
    SP_ERROR_SYSTEM_OUT_OF_MEMORY = 13,
    SP_ERROR_LIST_EMPTY = 14,
    SP_ERROR_UNGET_STREAM_TYPE = 15,
};

/* Further results of SP_ParseIVS */
enum SP_RESULT_EX {
    SP_ERROR_WRONG_VERSION = 15,
    SP_ERROR_BAD_OBJ_COUNT = 16,
    SP_ERROR_PARSE_TYPE_NO_SUPPORT = 17,
    SP_ERROR_IVS_DATA_WRONG = 18,
};

/* Container formats and raw streams; NVSTD is the platform's frame container NVAV */
enum SP_STREAM_TYPE {
    SP_STREAM_TYPE_UNKNOWN = 0,
    SP_STREAM_TYPE_MPEG4 = 1,
    SP_STREAM_TYPE_NVPT = 3,
    SP_STREAM_TYPE_NEW = 4,
    SP_STREAM_TYPE_HB = 5,
    SP_STREAM_TYPE_AUDIO = 6,
    SP_STREAM_TYPE_PS = 7,
    SP_STREAM_TYPE_NVSTD = 8,
    SP_STREAM_TYPE_ASF = 9,
    SP_STREAM_TYPE_3GPP = 10,
    SP_STREAM_TYPE_RAW = 11,
    SP_STREAM_TYPE_TS = 12,
    SP_STREAM_TYPE_SVC = 13,
    SP_STREAM_TYPE_AVI = 14,
    SP_STREAM_TYPE_MP4 = 15,
    SP_STREAM_TYPE_CGI = 16,
    SP_STREAM_TYPE_WAV = 17,
    SP_STREAM_TYPE_FLV = 18,
    SP_STREAM_TYPE_MKV = 19,
    SP_STREAM_TYPE_RTP = 20,
    SP_STREAM_TYPE_RAW_MPEG4 = 21,
    SP_STREAM_TYPE_RAW_H264 = 22,
    SP_STREAM_TYPE_RAW_H265 = 23,
    SP_STREAM_TYPE_WMV = 24,
    SP_STREAM_TYPE_RAW_MPEG2 = 25,
    SP_STREAM_TYPE_RAW_SVAC = 26,
    SP_STREAM_TYPE_MOV = 27,
    SP_STREAM_TYPE_VOB = 28,
    SP_STREAM_TYPE_RAW_H263 = 29,
    SP_STREAM_TYPE_RM = 30,
    SP_STREAM_TYPE_NVPS = 31,
    SP_STREAM_TYPE_MIDI = 32,
    SP_STREAM_TYPE_HENGYI = 129,
    SP_STREAM_TYPE_HUANGHE = 130,
    SP_STREAM_TYPE_LANGCHI = 131,
    SP_STREAM_TYPE_TDWY = 132,
    SP_STREAM_TYPE_DALI = 133,
    SP_STREAM_TYPE_LVFF = 134,
    SP_STREAM_TYPE_H3C = 135,
    SP_STREAM_TYPE_FENGDA = 136,
    SP_STREAM_TYPE_MDVRX = 137,
    SP_STREAM_TYPE_PU8000 = 138,
    SP_STREAM_TYPE_DVR = 139,
    SP_STREAM_TYPE_IFV = 140,
    SP_STREAM_TYPE_264DV = 141,
    SP_STREAM_TYPE_ZWSJ = 142,
    SP_STREAM_TYPE_SANLI = 143,
    SP_STREAM_TYPE_HIK_PRIVATE = 144,
    SP_STREAM_TYPE_HIK_PS = 145,
    SP_STREAM_TYPE_STAR = 146,
};

/* How a stream type can be parsed (SP_GetParseType) */
enum SP_PARSE_TYPE {
    SP_PARSE_TYPE_NOT_SUPPORT = 0,
    SP_PARSE_TYPE_ONLY_STREAM = 1,
    SP_PARSE_TYPE_ONLY_FILE = 2,
    SP_PARSE_TYPE_SUPPORT_ALL = 3,
};

/* Frame types */
enum SP_FRAME_TYPE {
    SP_FRAME_TYPE_UNKNOWN = 0,
    SP_FRAME_TYPE_VIDEO = 1,
    SP_FRAME_TYPE_AUDIO = 2,
    SP_FRAME_TYPE_DATA = 3,
};

/* Frame sub types */
enum SP_FRAME_SUB_TYPE {
    SP_FRAME_SUB_TYPE_DATA_INVALID = -1,
    SP_FRAME_SUB_TYPE_VIDEO_I_FRAME = 0,
    SP_FRAME_SUB_TYPE_VIDEO_P_FRAME = 1,
    SP_FRAME_SUB_TYPE_VIDEO_B_FRAME = 2,
    SP_FRAME_SUB_TYPE_VIDEO_S_FRAME = 3,
    SP_FRAME_SUB_TYPE_WATERMARK_TEXT = 4,
    SP_FRAME_SUB_TYPE_WATERMARK_JPEG = 5,
    SP_FRAME_SUB_TYPE_WATERMARK_BMP = 6,
    SP_FRAME_SUB_TYPE_DATA_INTL = 7,
    SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME = 8,
    SP_FRAME_SUB_TYPE_DATA_ITS = 9,
    SP_FRAME_SUB_TYPE_DATA_GPS = 10,
    SP_FRAME_SUB_TYPE_DATA_INTLEX = 11,
    SP_FRAME_SUB_TYPE_DATA_MOTION_FULL = 12,
    SP_FRAME_SUB_TYPE_DATA_MOTION_CARD = 13,
    SP_FRAME_SUB_TYPE_DATA_LIGHT = 14,
    SP_FRAME_SUB_TYPE_DATA_RAW = 15,
    SP_FRAME_SUB_TYPE_DATA_VIDEO_SYNOPSIS = 16,
    SP_FRAME_SUB_TYPE_DATA_SDP = 17,
    SP_FRAME_SUB_TYPE_DATA_I_INDEX = 128,
    SP_FRAME_SUB_TYPE_DATA_MOTION = 129,
    SP_FRAME_SUB_TYPE_DATA_LABEL = 130,
    SP_FRAME_SUB_TYPE_DATA_SCREEN_CAPTION = 131,
    SP_FRAME_SUB_TYPE_DATA_EVENT = 132,
    SP_FRAME_SUB_TYPE_DATA_FILEHEAD = 255,
    SP_FRAME_SUB_TYPE_DATA_UNKOWN = 256,
};

/* Video codecs */
enum SP_ENCODE_VIDEO_TYPE {
    SP_ENCODE_VIDEO_UNKNOWN = 0,
    SP_ENCODE_VIDEO_MPEG4 = 1,
    SP_ENCODE_VIDEO_HI_H264 = 2,
    SP_ENCODE_VIDEO_JPEG = 3,
    SP_ENCODE_VIDEO_NV_H264 = 4,
    SP_ENCODE_VIDEO_JPEG2000 = 6,
    SP_ENCODE_VIDEO_AVS = 7,
    SP_ENCODE_VIDEO_STD_H264 = 8,
    SP_ENCODE_VIDEO_MPEG2 = 9,
    SP_ENCODE_VIDEO_VNC = 10,
    SP_ENCODE_VIDEO_SVAC = 11,
    SP_ENCODE_VIDEO_NV_H265 = 12,
    SP_ENCODE_VIDEO_H263 = 35,
    SP_ENCODE_VIDEO_PACKET = 36,
    SP_ENCODE_VIDEO_MSMPEG4V1 = 37,
    SP_ENCODE_VIDEO_MSMPEG4V2 = 38,
    SP_ENCODE_VIDEO_MSMPEG4V3 = 39,
    SP_ENCODE_VIDEO_WMV1 = 40,
    SP_ENCODE_VIDEO_WMV2 = 41,
    SP_ENCODE_VIDEO_RV10 = 42,
    SP_ENCODE_VIDEO_RV20 = 43,
    SP_ENCODE_VIDEO_RV30 = 44,
    SP_ENCODE_VIDEO_RV40 = 45,
    SP_ENCODE_VIDEO_FLV1 = 46,
    SP_ENCODE_VIDEO_FLASHSV = 47,
    SP_ENCODE_VIDEO_FLASHSV2 = 48,
    SP_ENCODE_VIDEO_VP6 = 49,
    SP_ENCODE_VIDEO_VP6A = 50,
    SP_ENCODE_VIDEO_VP6F = 51,
    SP_ENCODE_VIDEO_HIK_H264 = 129,
    SP_ENCODE_VIDEO_HIK_HKH4 = 130,
};

/* Audio codecs */
enum SP_ENCODE_AUDIO_TYPE {
    SP_ENCODE_AUDIO_UNKNOWN = 0,
    SP_ENCODE_AUDIO_PCM = 7,
    SP_ENCODE_AUDIO_G729 = 8,
    SP_ENCODE_AUDIO_IMA = 9,
    SP_ENCODE_PCM_MULAW = 10,
    SP_ENCODE_AUDIO_G721 = 11,
    SP_ENCODE_PCM8_VWIS = 12,
    SP_ENCODE_MS_ADPCM = 13,
    SP_ENCODE_AUDIO_G711A = 14,
    SP_ENCODE_AUDIO_AMR = 15,
    SP_ENCODE_AUDIO_PCM16 = 16,
    SP_ENCODE_AUDIO_G711U = 22,
    SP_ENCODE_AUDIO_G723 = 25,
    SP_ENCODE_AUDIO_AAC = 26,
    SP_ENCODE_AUDIO_G726_40 = 27,
    SP_ENCODE_AUDIO_G726_32 = 28,
    SP_ENCODE_AUDIO_G726_24 = 29,
    SP_ENCODE_AUDIO_G726_16 = 30,
    SP_ENCODE_AUDIO_MP2 = 31,
    SP_ENCODE_AUDIO_OGG = 32,
    SP_ENCODE_AUDIO_MP3 = 33,
    SP_ENCODE_AUDIO_G722_1 = 34,
    SP_ENCODE_AUDIO_TALK = 48,
    SP_ENCODE_AUDIO_AC3 = 49,
};

/* What is wrong with a frame; LENGTH: its end was found from the next frame's beginning */
enum SP_ERROR_FLAGS {
    SP_ERROR_FLAGS_NOERROR = 0,
    SP_ERROR_FLAGS_TIMESTAND = 1,
    SP_ERROR_FLAGS_LENGTH = 2,
    SP_ERROR_FLAGS_HEAD_VERIFY = 3,
    SP_ERROR_FLAGS_DATA_VERIFY = 4,
    SP_ERROR_FLAGS_LOST_HEADER = 5,
    SP_ERROR_FLAGS_UNKNOWN = 6,
    SP_ERROR_FLAGS_LOSTFRAME = 7,
    SP_ERROR_FLAGS_WATERMARK = 8,
    SP_ERROR_FLAGS_CONTEXT = 9,
    SP_ERROR_FLAGS_NOSUPPORT = 10,
    SP_ERROR_FLAGS_FRAME_HALF_BAKED = 11,
};

/* Interlacing */
enum SP_DEINTERLACE {
    SP_DEINTERLACE_PAIR = 0,
    SP_DEINTERLACE_SINGLE = 1,
    SP_DEINTERLACE_NONE = 2,
};

/* Payload encryption */
enum SP_ENCRYPT_TYPE {
    SP_ENCRYPT_UNKOWN = 0,
    SP_ENCRYPT_AES = 1,
    SP_ENCRYPT_DES = 2,
    SP_ENCRYPT_3DES = 3,
};

/* Which index entries a query means; the bits may be combined */
enum SP_INDEX_BIT_FLAG {
    SP_INDEX_BIT_FLAG_VIDEO_I = 1,
    SP_INDEX_BIT_FLAG_VIDEO_P = 2,
    SP_INDEX_BIT_FLAG_VIDEO_B = 4,
    SP_INDEX_BIT_FLAG_AUDIO = 8,
    SP_INDEX_BIT_FLAG_DATA = 16,
    SP_INDEX_BIT_FLAG_ALL = -1, /* every entry, whatever its type */
};

/* Parameter blocks of SP_GetParam and SP_SetParam */
enum SP_PARAM_TYPE {
    SP_PARAM_RTPTYPE_PARSER = 0, /* SP_RTP_PARSER_PARAM */
    SP_PARAM_VOBTYPE_PARSER = 1,
};

/* Layouts of SP_ParseIVS */
enum SP_IVS_PARSE_TYPE {
    IVS_TRACK = 0,    /* gives SP_IVS_OBJ */
    IVS_TRACK_EX = 1, /* gives SP_IVS_OBJ_EX */
};

typedef struct SP_TIME {
    int32_t nYear;
    int32_t nMonth; /* 1 to 12 */
    int32_t nDay;
    int32_t nHour;
    int32_t nMinute;
    int32_t nSecond;
    int32_t nMilliSecond;
} SP_TIME;

typedef struct SP_FOG_THROUGH {
    int32_t bIsExist; /* 0: the frame says nothing about fog */
    int32_t nMode;
    int32_t nIntension;
    int32_t nAirLightMode;
    int32_t nAirLightIntesion;
} SP_FOG_THROUGH;

typedef struct SP_DATA_CUSTOM_CHANGE {
    uint8_t chType;
    uint8_t chLength;
    uint8_t chValue;
    uint8_t nReserved;
} SP_DATA_CUSTOM_CHANGE;

/* One frame. "Frame" is the whole unit as it stands in its container (header, payload, tail),
 * "stream" the elementary stream inside it; in raw streams both are the same bytes. */
typedef struct SP_FRAME_INFO {
    int32_t frameType;       /* SP_FRAME_TYPE */
    int32_t frameSubType;    /* SP_FRAME_SUB_TYPE */
    int32_t frameEncodeType; /* SP_ENCODE_VIDEO_TYPE or SP_ENCODE_AUDIO_TYPE */
    int32_t streamType;      /* SP_STREAM_TYPE */
    unsigned char* streamPointer;
    int32_t streamLen;
    unsigned char* framePointer;
    int32_t frameLen;
    SP_TIME frameTime; /* wall clock */
    int32_t timeStamp; /* ms */
    int32_t frameSeq;
    int32_t frameRate;
    int32_t width;
    int32_t height;
    int32_t deinterlace; /* SP_DEINTERLACE */
    int32_t mediaFlag;
    int32_t samplesPerSec;
    int32_t bitsPerSample;
    int32_t channels;
    int32_t errorFlags; /* SP_ERROR_FLAGS */
    SP_FOG_THROUGH fogThrough;
    uint8_t allLevels; /* scalable coding: levels in all, and this frame's */
    uint8_t levelOrder;
    uint16_t companyType; /* another maker's stream: its code and header length */
    uint16_t tpStreamHeaderLen;
    uint8_t totalChannels; /* several channels in one frame: how many, and which */
    uint8_t curChannel;
    int32_t nEncryptType; /* SP_ENCRYPT_TYPE */
    int32_t nEncryptLen;
    SP_DATA_CUSTOM_CHANGE customChangeInfo;
    uint16_t rateValue; /* play rate as a fraction */
    uint16_t rateDenominator;
    uint16_t n_slice; /* picture cut into n x m blocks */
    uint16_t m_slice;
    uint16_t srcPicWidth;
    uint16_t srcPicHeight;
    uint16_t sliceInfoOffset; /* block table, from the frame's first byte */
    uint16_t sliceInfoLength;
    uint8_t fishEyeGain;
    uint8_t fishEyeDenoiseLevel;
    uint8_t fishInstallStyle; /* 0: no fisheye data */
    uint8_t fishEyeCorrectMode;
    uint16_t fishEyeCircleX;
    uint16_t fishEyeCircleY;
    uint16_t fishEyeRadius;
    uint8_t encryptOffset; /* encrypted range, from the payload's first byte */
    uint8_t encryptReserved;
    int32_t pictrueStructure; /* 1 top field, 2 bottom field, 3 frame */
    uint8_t ratioWidth;
    uint8_t ratioHeigth;
    uint8_t ratioEncodeWidth;
    uint8_t ratioEncodeHeight;
    uint32_t digtalSignatureSamplenlen; /* 0: no signature */
    uint16_t digtalSignatureEncdeclen;
    uint8_t digtalSignatureDigestType;  /* 1 SHA-1 */
    uint8_t digtalSignatureEncryptType; /* 1 RSA */
    unsigned char* digtalSignatureEncdecDataPtr;
    uint8_t rotationAngle;
    uint8_t svacEncryptKeyLen;
    uint16_t svacEncryptDataLen;
    unsigned char* svacEncryptKeyData;
    uint32_t audioBitrate;
    unsigned char* extDataPtr;
    uint32_t extDataLen;
    uint8_t bFrameNum; /* B frames between two others, where the container tells */
    uint8_t reserved[43];
} SP_FRAME_INFO;

/* Where a frame stands in its file */
typedef struct SP_INDEX_INFO {
    int64_t streamOffset; /* the payload's first byte */
    int64_t frameOffset;  /* the frame's first byte */
    uint8_t reserved[64];
} SP_INDEX_INFO;

typedef struct SP_INIT_INFO {
    const char* modulePath;
    void* moduleHandle;
    uint8_t reserved[56];
} SP_INIT_INFO;

/* What RTP leaves to its caller. Set it before the first packet; from then on each SP_ParseData
 * takes exactly one packet. */
typedef struct SP_RTP_PARSER_PARAM {
    uint32_t struct_size;
    uint32_t encode_type;  /* SP_ENCODE_VIDEO_TYPE or SP_ENCODE_AUDIO_TYPE */
    uint32_t payload_type; /* packets of others are refused */
    uint32_t audio_sample_rate;
    uint32_t audio_channels;
    uint32_t channel_count; /* these two come back with the frames */
    uint32_t channel_id;
    uint32_t discard_flag; /* 1: frames with a gap are left out */
} SP_RTP_PARSER_PARAM;

typedef struct SP_IVS_POINT {
    uint16_t x;
    uint16_t y;
    uint16_t xSize;
    uint16_t ySize;
} SP_IVS_POINT;

/* One tracked object */
typedef struct SP_IVS_OBJ {
    uint32_t obj_id;
    uint32_t enable;
    SP_IVS_POINT track_point[10];
    uint32_t trackpt_num; /* as sent: may exceed 10 */
} SP_IVS_OBJ;

typedef struct SP_IVS_OBJ_EX {
    int32_t decode_id;
    int32_t obj_id;
    int32_t enable;
    SP_IVS_POINT track_point[10];
    int32_t trackpt_num;
    int32_t operator_type;
    int32_t frame_part_id;
    int8_t color;
    int8_t object_type;
    int8_t object_sub_type;
    int8_t reserved1;
    uint16_t ex_info_size;
    uint16_t speed; /* 0xFFFF: not known */
    uint16_t speed_X;
    uint16_t speed_Y;
    int8_t speed_unit;
    int8_t color_space;
    uint16_t main_color_num;
    uint16_t main_region_rect_x;
    uint16_t main_region_rect_y;
    uint16_t main_region_rect_width;
    uint16_t main_region_rect_height;
    uint32_t main_region_color;
    int8_t reserved[96];
    int32_t nRenderNum;
} SP_IVS_OBJ_EX;

/* Called on the file parser's thread for each frame found, and once more at the end with neither
 * frame nor index and a progress of 100. `parser` is not the handle: the caller finds its context
 * through `userData`. The frame's pointers are good during the call only. */
typedef int (*fFileIndex)(void* parser, SP_FRAME_INFO* frame, SP_INDEX_INFO* index, int progress,
                          void* userData);

/* `objects` are SP_IVS_OBJ or SP_IVS_OBJ_EX by `type`, `length` bytes in all, good during the call
 * only. The result isn't used. */
typedef int (*IVSCallBack)(enum SP_IVS_PARSE_TYPE type, void* objects, int length, void* userData);

SP_API int SP_LoadLibrary(SP_INIT_INFO* initInfo);
SP_API int SP_ReleaseLibrary(void);

/* The creators return a handle, or null. With a stream type they detect nothing. */
SP_API void* SP_CreateAvsplit(int nBufferSize);
SP_API void* SP_CreateAvsplitEx(int nType, int nBufferSize);
/* `file` is a local path or "zelk://user:password@address:port/bucket/file". */
SP_API void* SP_CreateFileParser(const char* file, fFileIndex fileIndex, void* userData);
SP_API void* SP_CreateFileParserEx(int nType, const char* file, fFileIndex fileIndex,
                                   void* userData);
/* Only the given bytes of the file; all of it when offset or size is negative. */
SP_API void* SP_CreateSliceParser(const char* file, fFileIndex fileIndex, void* userData,
                                  int64_t sliceoffset, int64_t slicesize);
/* Ends a file parser's work at once: its callback is told of no more frames, but still of the end.
 * SP_Destroy returns when that call has; from then on the host may free what the callback uses. So
 * the callback must not wait for the thread that destroys its parser; it may wait for threads in
 * other calls. When the callback itself destroys the parser, SP_Destroy returns before that last
 * call, and the host frees its things when the last call has come. */
SP_API int SP_Destroy(void* handle);
SP_API int SP_GetLastError(void* handle);

/* Stream parsers. SP_ParseData answers SP_ERROR_UNGET_STREAM_TYPE while the format is still
 * undecided: the caller goes on feeding. It drops frames that nobody took. */
SP_API int SP_ParseData(void* handle, unsigned char* stream, int length);
SP_API int SP_GetOneFrame(void* handle, SP_FRAME_INFO* frameInfo); /* SP_ERROR_LIST_EMPTY: none */
SP_API int SP_GetRemainData(void* handle, unsigned char** dataPointer, int* sizePointer);
SP_API int SP_ClearBuffer(void* handle);
SP_API int SP_FlushBuffer(void* handle); /* end of input: the frames still held */
SP_API int SP_GetStreamType(void* handle, int* streamType);
SP_API int SP_StreamEncryptKey(void* handle, unsigned int type, unsigned char* key, int keylen);
SP_API int SP_GetParam(void* handle, int nParamType, void* pParam, unsigned int* nParamLength);
SP_API int SP_SetParam(void* handle, int nParamType, void* pParam, int nParamLength);

/* File parsers. SP_GetAllIndex fills up to structCount entries; either array may be null. The bytes
 * that SP_GetFrameByIndex gives are good until its next call on the handle, by any thread. */
SP_API int SP_FileEncryptKey(void* handle, unsigned int type, unsigned char* key, int keylen);
SP_API int SP_GetProcess(void* handle, int* process);
SP_API int SP_GetIndexCount(void* handle, int flags, int* indexCount);
SP_API int SP_GetOneIndex(void* handle, int nIndex, SP_INDEX_INFO* indexInfo,
                          SP_FRAME_INFO* frameInfo);
SP_API int SP_GetAllIndex(void* handle, int flags, SP_INDEX_INFO* indexInfo,
                          SP_FRAME_INFO* frameInfo, int structCount, int* indexCount);
SP_API int SP_GetFrameByIndex(void* handle, SP_INDEX_INFO* indexInfo, SP_FRAME_INFO* frameInfo);

SP_API int SP_GetParseType(int streamType, int* parseType);
SP_API int SP_ErrorToString(int error, const char** text);

/* Object tracks of an analytics engine, as frames carry them. Calls back once. */
SP_API int SP_ParseIVS(unsigned char* buffer, int length, int parseType, IVSCallBack callback,
                       void* userData);

#ifdef __cplusplus
}

/* The records cross library boundaries: their layout is fixed. */
static_assert(sizeof(SP_TIME) == 28 && sizeof(SP_FOG_THROUGH) == 20);
static_assert(sizeof(SP_DATA_CUSTOM_CHANGE) == 4 && sizeof(SP_RTP_PARSER_PARAM) == 32);
static_assert(sizeof(SP_INDEX_INFO) == 80 && offsetof(SP_INDEX_INFO, frameOffset) == 8);
static_assert(sizeof(SP_INIT_INFO) == 72);
static_assert(sizeof(SP_IVS_POINT) == 8 && sizeof(SP_IVS_OBJ) == 92);
static_assert(offsetof(SP_IVS_OBJ, trackpt_num) == 88);
static_assert(sizeof(SP_IVS_OBJ_EX) == 232 && offsetof(SP_IVS_OBJ_EX, color) == 104);
static_assert(offsetof(SP_IVS_OBJ_EX, main_color_num) == 118);
static_assert(offsetof(SP_IVS_OBJ_EX, reserved) == 132);
static_assert(offsetof(SP_IVS_OBJ_EX, nRenderNum) == 228);
static_assert(sizeof(SP_FRAME_INFO) == 288);
static_assert(offsetof(SP_FRAME_INFO, streamPointer) == 16);
static_assert(offsetof(SP_FRAME_INFO, framePointer) == 32);
static_assert(offsetof(SP_FRAME_INFO, frameTime) == 44);
static_assert(offsetof(SP_FRAME_INFO, timeStamp) == 72);
static_assert(offsetof(SP_FRAME_INFO, deinterlace) == 92);
static_assert(offsetof(SP_FRAME_INFO, errorFlags) == 112);
static_assert(offsetof(SP_FRAME_INFO, fogThrough) == 116);
static_assert(offsetof(SP_FRAME_INFO, allLevels) == 136);
static_assert(offsetof(SP_FRAME_INFO, nEncryptType) == 144);
static_assert(offsetof(SP_FRAME_INFO, customChangeInfo) == 152);
static_assert(offsetof(SP_FRAME_INFO, n_slice) == 160);
static_assert(offsetof(SP_FRAME_INFO, fishEyeGain) == 172);
static_assert(offsetof(SP_FRAME_INFO, encryptOffset) == 182);
static_assert(offsetof(SP_FRAME_INFO, pictrueStructure) == 184);
static_assert(offsetof(SP_FRAME_INFO, digtalSignatureSamplenlen) == 192);
static_assert(offsetof(SP_FRAME_INFO, digtalSignatureEncdecDataPtr) == 200);
static_assert(offsetof(SP_FRAME_INFO, rotationAngle) == 208);
static_assert(offsetof(SP_FRAME_INFO, svacEncryptKeyData) == 216);
static_assert(offsetof(SP_FRAME_INFO, audioBitrate) == 224);
static_assert(offsetof(SP_FRAME_INFO, extDataPtr) == 232);
static_assert(offsetof(SP_FRAME_INFO, extDataLen) == 240);
static_assert(offsetof(SP_FRAME_INFO, bFrameNum) == 244);
#endif
