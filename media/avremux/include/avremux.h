#pragma once

/* The C interface of the media converter library libAvremux.
 *
 * A handle turns a stream of any format that the parser reads into another format:
 *     SC_Open or SC_OpenFile, SC_InputData for each block, SC_EndInput, SC_Close
 * G.711 and PCM sound is encoded anew where the target needs it. Other sound stays as it is, and is
 * left out where the target has no place for it: AAC in TS and PS, AAC and MPEG audio in FLV, ASF and
 * WAV. Pictures are never encoded anew. Output begins with a key picture, and most targets leave out
 * B pictures that no other one refers to.
 *
 * All output leaves on the caller's thread, inside the calls. One thread at a time uses a handle;
 * handles do not disturb one another. A callback may close its own handle and is not called again
 * then. */

#include <stdbool.h>

#define SC_API __attribute__((visibility("default")))

#ifdef __cplusplus
extern "C" {
#endif

/* Targets. "file" ones are for SC_OpenFile, "stream" ones for SC_Open, TS and PS for both.
 *
 * RTP has one SSRC and one payload type for pictures and sound, as the platform's receivers expect.
 * Others take the sound for pictures: they need a source without it. */
typedef enum _SC_TYPE {
    SC_NONE = -1,
    SC_TS = 0,
    SC_PS = 1,
    SC_RTP = 2, /* stream: one packet a call */
    SC_MP4 = 3, /* file */
    SC_GDPS = 4,
    SC_GAYSPS = 5,
    SC_FLV = 6,         /* file */
    SC_ASF_FILE = 7,    /* file */
    SC_ASF_STREAM = 8,  /* stream */
    SC_FLV_STREAM = 9,  /* stream */
    SC_MP4_NOSEEK = 10, /* file, an mdat for each frame */
    SC_NAV_FILE = 11,   /* file: the platform's own frame container */
    SC_NAV_STREAM = 12, /* stream */
    SC_AVI_FILE = 13,   /* file */
    SC_AVI_STREAM = 14, /* stream */
    SC_TS_NEW = 15,
    SC_PS_NEW = 16,
    SC_MOV = 17,      /* file */
    SC_MP464 = 18,    /* file, of more than 4 GiB */
    SC_MOV64 = 19,    /* file, of more than 4 GiB */
    SC_WAV_FILE = 20, /* file: sound alone */
} SC_TYPE;

/* Results */
enum {
    SCERR_NoError = 0,
    SCERR_InvalidHandle = 1,
    SCERR_NoSupport = 2,
    SCERR_Thread = 3,
    SCERR_Param = 4,
    SCERR_FileOpen = 5,
    SCERR_FileRead = 6,
    SCERR_FileWrite = 7,
    SCERR_Format = 8,
    SCERR_BufferOverFlow = 9,
    SCERR_SysOutOfMem = 10,
    SCERR_NoIDRFrame = 11,
    SCERR_NoOutPut = 12,
    SCERR_ErrorOrder = 13,
};

typedef void* SCHANDLE;

/* One piece of output, good during the call. */
typedef void (*pfSCPacketsCallback)(unsigned char* data, int length, void* user);

SC_API bool SC_Init(void); /* neither this nor SC_Cleanup has to be called */
SC_API bool SC_Cleanup(void);

SC_API int SC_Open(SC_TYPE eSCType, pfSCPacketsCallback fSCPacketsCallback, void* lUser,
                   SCHANDLE* pSCHandle);
/* `nlen`: the length of the name, which ends with a zero all the same. */
SC_API int SC_OpenFile(SC_TYPE eSCType, const char* szFileName, int nlen, SCHANDLE* pSCHandle);

/* Blocks of any size. SCERR_Param also while the first blocks don't tell their format yet, which is
 * no failure: the caller goes on with the next block. SCERR_FileWrite once something could not be
 * written, which holds for SC_EndInput too. */
SC_API int SC_InputData(SCHANDLE hSCHandle, unsigned char* pData, int iLen);
/* Completes the output; a file without it has no index. SCERR_Format when nothing in the input
 * could be read, SCERR_NoOutPut when the target can hold nothing of it. */
SC_API int SC_EndInput(SCHANDLE hSCHandle);
SC_API int SC_Close(SCHANDLE hSCHandle);

#ifdef __cplusplus
}
#endif
