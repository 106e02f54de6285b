#pragma once

#include <stdint.h>

/* The storage cluster for C programs: buckets, files and regions behind handles.
 *
 * Every function checks the handles that it is given. With a null handle, a released one or one of
 * another kind it does nothing and returns what a failure returns. Results are 1 or 0 unless said
 * otherwise; the reason of a failure is zelkGetLastError(), for the calling thread.
 *
 * One thread at a time uses a handle. Callbacks run on threads of the library. A function that
 * replaces a callback, or releases its handle, waits for a call that is running; afterwards the old
 * one isn't called any more. Closing may change the state: hold no lock then that the callback needs.
 * A callback must not release the handle that it is called for. */

#define ZELK_C_API __attribute__((visibility("default")))

#ifdef __cplusplus
extern "C" {
#endif

typedef struct ZELKHandle {
    void* record;
} ZELKHandle; /* a file system */
typedef struct ZELKFileHandle {
    void* record;
} ZELKFileHandle; /* an open file */
typedef struct ZELKBucketRecord* ZELKBucketHandle;
typedef struct ZELKTokenRecord* ZELKTokenHandle;   /* the place in a listing of buckets */
typedef struct ZELKGlobalRecord* ZELKGlobalHandle; /* an installation with several regions */

typedef struct ZELKConfig {
    const char* address; /* of the catalog; with several regions of the location service */
    uint32_t port;
    const char* userName;
    const char* password;
    char reserved[120]; /* zeros; with several regions it may begin with a const char*, the name of
                           the default region */
} ZELKConfig;

typedef struct ZELKFileInfo {
    char name[256];
    uint64_t size;
    uint32_t createTime;
    uint32_t modifyTime;
    char reserved[48]; /* left as it was */
} ZELKFileInfo;

typedef struct ZELKRegionInfo {
    char vip[32]; /* the address of the region's catalog */
    uint32_t port;
    char name[64];
    char nickName[64];
} ZELKRegionInfo;

typedef struct ZELKRedundanceCap {
    uint16_t dataNum;
    uint16_t parityNum;
} ZELKRedundanceCap;

typedef struct ZelkRegionFileName {
    char region[64];
    char bucket[64];
    char file[256];
    char path[256]; /* bucket, separator and file, as they stood in the full name */
} ZelkRegionFileName;

typedef struct ZELKSystemInfo {
    uint32_t totalNodes;
    uint32_t totalClients;
    uint32_t curWriteFiles;
    uint64_t totalFiles;
    uint64_t totalSpace;
    uint64_t spaceLeft;
    char mdsUuid[32]; /* without a terminator when it has 32 characters */
    uint64_t reservedCapacity;
} ZELKSystemInfo;

typedef struct ZELKFileStat {
    uint8_t mode;      /* ZELKFileMode */
    uint8_t isWriting; /* 1 while the stored object is still being written */
    uint8_t dataNum;
    uint8_t parityNum;
    uint32_t createTime;
    uint32_t modifyTime;
    uint64_t length;
} ZELKFileStat;

typedef enum ZELKFileMode { fileModeRead = 1, fileModeWrite = 2 } ZELKFileMode;
typedef enum ZELKFileLocation { zelkBegin = 0, zelkCurrent = 1, zelkEnd = 2 } ZELKFileLocation;

/* Options are uint32_t, but for the third, the folder of the log, which is a text:
 * 0 concurrent limit, 1 cache size, 2 time-out in ms, 3 log folder, 4 log level, 5 wait until data
 * is stored or there, 6 cache size of small files. */
typedef uint32_t ZELKOptionNumber;

typedef void (*ZELKStateCallBack)(ZELKHandle handle, int state);         /* 1 connected, 2 not */
typedef void (*ZELKFileStateCallBack)(ZELKFileHandle handle, int state); /* 1 good, 2 degraded, 3 */

/* The calling thread's last error code, and its text. */
ZELK_C_API int zelkGetLastError(void);
ZELK_C_API const char* zelkGetErrorMsg(int code);

ZELK_C_API int isZELKHandleValid(ZELKHandle handle);
ZELK_C_API int isZELKFileHandleValid(ZELKFileHandle handle);
ZELK_C_API int isZELKBucketHandleValid(ZELKBucketHandle handle);
ZELK_C_API int isZELKGlobalHandleValid(ZELKGlobalHandle handle);

/* File system */
ZELK_C_API ZELKHandle zelkCreate(const ZELKConfig* config); /* logs in; null when that fails */
ZELK_C_API int zelkClose(ZELKHandle handle);                /* releases it in any case */
ZELK_C_API int zelkGetOption(ZELKHandle handle, ZELKOptionNumber option, void* value,
                             uint32_t length);
ZELK_C_API int zelkSetOption(ZELKHandle handle, ZELKOptionNumber option, const void* value,
                             uint32_t length);
ZELK_C_API int zelkGetSystemInfo(ZELKHandle handle, ZELKSystemInfo* info);
/* The number of pairs, -1, or -2 when there are more than `count`. */
ZELK_C_API int zelkGetRedundanceCaps(ZELKHandle handle, ZELKRedundanceCap* caps, int count);
ZELK_C_API int zelkSetStateCallBack(ZELKHandle handle, ZELKStateCallBack callback);

/* Buckets. The next page of up to `count` names, of 64 bytes each: their number, or -1. */
ZELK_C_API ZELKTokenHandle zelkGetToken(void);
ZELK_C_API int zelkReleaseToken(ZELKTokenHandle token);
ZELK_C_API int zelkListBucket(ZELKHandle handle, ZELKTokenHandle token, uint32_t count,
                              char (*names)[64]);
ZELK_C_API ZELKBucketHandle zelkCreateBucket(ZELKHandle handle, const char* name);
ZELK_C_API ZELKBucketHandle zelkGetBucket(ZELKHandle handle, const char* name);
ZELK_C_API int zelkRemoveBucket(ZELKHandle handle, const char* name);
ZELK_C_API int zelkCloseBucket(ZELKBucketHandle bucket);

ZELK_C_API int zelkGetBucketName(ZELKBucketHandle bucket, char* buffer, uint32_t length);
ZELK_C_API int zelkGetBucketCapacity(ZELKBucketHandle bucket, uint64_t* capacity, uint64_t* used);
ZELK_C_API int zelkSetBucketCapacity(ZELKBucketHandle bucket, uint64_t capacity);
ZELK_C_API int zelkGetBucketPrivilege(ZELKBucketHandle bucket, uint8_t* privilege);
ZELK_C_API int zelkSetBucketPrivilege(ZELKBucketHandle bucket, uint8_t privilege);

/* Up to `count` files between two names, which may be null: their number, or -1. */
ZELK_C_API int zelklistBucketFile(ZELKBucketHandle bucket, const char* begin, const char* end,
                                  uint32_t count, char (*names)[256]);
ZELK_C_API int zelkListBucketFileInfo(ZELKBucketHandle bucket, const char* begin, const char* end,
                                      uint32_t count, ZELKFileInfo* files);
/* Those of a directory, whose name ends in "/"; the delimiter is "/". */
ZELK_C_API int zelkListBucketFileInfoByPrefix(ZELKBucketHandle bucket, const char* prefix,
                                              const char* delimiter, const char* begin,
                                              uint32_t count, ZELKFileInfo* files);

/* Files. Names are "bucket/name". */
ZELK_C_API ZELKFileHandle zelkOpenFile(ZELKHandle handle, const char* name, ZELKFileMode mode);
ZELK_C_API ZELKFileHandle zelkCreateFile(ZELKHandle handle, const char* name, int dataNum,
                                         uint32_t parityNum, int isBigFile);
ZELK_C_API int zelkRemoveFile(ZELKHandle handle, const char* name);
ZELK_C_API int zelkRenameFile(ZELKHandle handle, const char* oldName, const char* newName);

/* The number of bytes: 0 when none are there yet, -2 at the end, -1. */
ZELK_C_API int zelkRead(ZELKFileHandle file, char* buffer, uint32_t length);
/* The number of bytes taken, which may be fewer, also 0: write the rest again. Or -1. */
ZELK_C_API int zelkWrite(ZELKFileHandle file, const char* bytes, uint32_t length);
ZELK_C_API int zelkSeek(ZELKFileHandle file, int64_t offset, ZELKFileLocation location);
ZELK_C_API int64_t zelkTell(ZELKFileHandle file); /* -1 */
ZELK_C_API int zelkGetFileStat(ZELKFileHandle file, ZELKFileStat* stat);
ZELK_C_API int zelkGetFileName(ZELKFileHandle file, char* buffer, uint32_t length);
ZELK_C_API int zelkGetFileOption(ZELKFileHandle file, ZELKOptionNumber option, void* value,
                                 uint32_t length);
ZELK_C_API int zelkSetFileOption(ZELKFileHandle file, ZELKOptionNumber option, const void* value,
                                 uint32_t length);
ZELK_C_API int zelkSetFileStateCallBack(ZELKFileHandle file, ZELKFileStateCallBack callback);
ZELK_C_API int zelkCloseFile(ZELKFileHandle file); /* releases it in any case */

/* Regions. With a single domain, `config` leads to the one catalog. */
ZELK_C_API ZELKGlobalHandle zelkGlobalCreate(const ZELKConfig* config, int isSingleDomain);
ZELK_C_API int zelkGlobalClose(ZELKGlobalHandle global);
/* The region's file system, to be closed before the global handle. */
ZELK_C_API ZELKHandle zelkGlobalGetFileSystem(ZELKGlobalHandle global, const char* region);
/* One record for each region, however many there are: their number, or -1. */
ZELK_C_API int zelkGlobalListRegion(ZELKGlobalHandle global, ZELKRegionInfo* regions);
ZELK_C_API int zelkGlobalGetOption(ZELKGlobalHandle global, ZELKOptionNumber option, void* value,
                                   uint32_t length);
ZELK_C_API int zelkGlobalSetOption(ZELKGlobalHandle global, ZELKOptionNumber option,
                                   const void* value, uint32_t length);
ZELK_C_API int zelkGlobalSetStateCallBack(ZELKGlobalHandle global, ZELKStateCallBack callback);
/* "region:bucket/name" and its parts. The buffer has 256 bytes or more. */
ZELK_C_API int zelkGlobalFileNameSplit(const char* fullName, ZelkRegionFileName* parts);
ZELK_C_API int zelkGlobalFileNameConcat(const ZelkRegionFileName* parts, char* buffer,
                                        uint32_t length);

#ifdef __cplusplus
}
#endif
