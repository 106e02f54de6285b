/* Uses every function of the interface as a C program does. Returns the line of what went wrong,
 * 0 for none. */
#include <string.h>

#include "bindings/zelkadapter/include/zelk_api.h"

#define CHECK(condition) \
    if (!(condition)) return __LINE__

static void onState(ZELKHandle handle, int state) {
    (void)handle, (void)state;
}
static void onFileState(ZELKFileHandle file, int state) {
    (void)file, (void)state;
}

static ZELKConfig configOf(uint32_t port) {
    ZELKConfig config;
    memset(&config, 0, sizeof config);
    config.address = "127.0.0.1";
    config.port = port;
    config.userName = "admin";
    config.password = "secret";
    return config;
}

static int useFile(ZELKHandle fs, int isBig) {
    const char* name = isBig ? "b/d/big" : "b/d/small";
    ZELKFileHandle file = zelkCreateFile(fs, name, 4, 2, isBig);
    ZELKFileStat stat;
    uint32_t number = 1;
    char buffer[32];
    CHECK(isZELKFileHandleValid(file));
    CHECK(zelkSetFileStateCallBack(file, onFileState));
    CHECK(zelkWrite(file, "0123456789", 10) == 10);
    CHECK(zelkTell(file) == 10);
    CHECK(zelkCloseFile(file));
    CHECK(!isZELKFileHandleValid(file) && !zelkCloseFile(file) && zelkTell(file) == -1);

    file = zelkOpenFile(fs, name, fileModeRead);
    CHECK(isZELKFileHandleValid(file));
    CHECK(zelkSetFileOption(file, 5, &number, sizeof number));
    number = 0;
    CHECK(zelkGetFileOption(file, 5, &number, sizeof number) && number == 1);
    CHECK(zelkGetFileStat(file, &stat) && stat.length == 10 && stat.dataNum == 4);
    CHECK(zelkSeek(file, 7, zelkBegin) && zelkRead(file, buffer, sizeof buffer) == 3);
    CHECK(memcmp(buffer, "789", 3) == 0);
    CHECK(zelkRead(file, buffer, sizeof buffer) == -2);
    CHECK(zelkGetFileName(file, buffer, sizeof buffer) && strcmp(buffer, name) == 0);
    CHECK(zelkCloseFile(file));
    return 0;
}

static int useBucket(ZELKHandle fs) {
    ZELKTokenHandle token = zelkGetToken();
    ZELKBucketHandle bucket = zelkCreateBucket(fs, "b");
    char names[2][64], files[2][256];
    ZELKFileInfo infos[2];
    uint64_t capacity = 0, used = 0;
    uint8_t privilege = 0;
    int line;
    CHECK(isZELKBucketHandleValid(bucket));
    CHECK(zelkListBucket(fs, token, 2, names) == 1 && strcmp(names[0], "b") == 0);
    CHECK(zelkListBucket(fs, token, 2, names) == 0);
    CHECK(zelkSetBucketCapacity(bucket, 77) && zelkGetBucketCapacity(bucket, &capacity, &used));
    CHECK(capacity == 77);
    CHECK(zelkSetBucketPrivilege(bucket, 2) && zelkGetBucketPrivilege(bucket, &privilege));
    CHECK(privilege == 2 && !zelkSetBucketPrivilege(bucket, 3));

    if ((line = useFile(fs, 0)) || (line = useFile(fs, 1))) return line;
    memset(infos, 0x55, sizeof infos);
    CHECK(zelklistBucketFile(bucket, NULL, NULL, 2, files) == 2);
    CHECK(strcmp(files[0], "d/big") == 0);
    CHECK(zelkListBucketFileInfo(bucket, "d/big", NULL, 2, infos) == 1 && infos[0].size == 10);
    CHECK(infos[0].reserved[0] == 0x55 && infos[1].name[0] == 0x55);
    CHECK(zelkListBucketFileInfoByPrefix(bucket, "d/", "/", "", 2, infos) == 2);
    CHECK(strcmp(infos[1].name, "small") == 0);
    CHECK(zelkRenameFile(fs, "b/d/big", "b/moved") && zelkRemoveFile(fs, "b/moved"));
    CHECK(!zelkRemoveFile(fs, "b/moved") && zelkGetLastError() == -80002);
    CHECK(strcmp(zelkGetErrorMsg(-80002), "file does not exist") == 0);

    CHECK(zelkGetBucketName(bucket, names[0], 64) && strcmp(names[0], "b") == 0);
    CHECK(zelkCloseBucket(bucket) && !zelkCloseBucket(bucket));
    CHECK((bucket = zelkGetBucket(fs, "b")) && zelkCloseBucket(bucket));
    CHECK(zelkRemoveBucket(fs, "b") && !zelkGetBucket(fs, "b"));
    CHECK(zelkReleaseToken(token) && !zelkReleaseToken(token));
    return 0;
}

static int useRegions(uint32_t catalogPort, uint32_t locationPort) {
    ZELKConfig config = configOf(locationPort);
    const char* region = "here";
    ZELKGlobalHandle global;
    ZELKHandle fs, other;
    ZELKRegionInfo regions[1];
    ZelkRegionFileName parts;
    char name[256];
    uint32_t number = 3000;
    memcpy(config.reserved, &region, sizeof region);
    CHECK((global = zelkGlobalCreate(&config, 0)) && isZELKGlobalHandleValid(global));
    CHECK(zelkGlobalListRegion(global, regions) == 1 && strcmp(regions[0].name, region) == 0);
    CHECK(zelkGlobalSetOption(global, 2, &number, sizeof number));
    CHECK(zelkGlobalGetOption(global, 2, &number, sizeof number) && number == 3000);
    CHECK(!zelkGlobalSetStateCallBack(global, onState));
    fs = zelkGlobalGetFileSystem(global, NULL);
    CHECK(isZELKHandleValid(fs) && zelkClose(fs) && !isZELKHandleValid(fs));
    fs = zelkGlobalGetFileSystem(global, region);
    CHECK(isZELKHandleValid(fs) && zelkClose(fs) && zelkGlobalClose(global));

    config = configOf(catalogPort);
    CHECK((global = zelkGlobalCreate(&config, 1)));
    fs = zelkGlobalGetFileSystem(global, NULL);
    other = zelkGlobalGetFileSystem(global, NULL);
    CHECK(zelkClose(fs) && isZELKHandleValid(other) && zelkClose(other));
    CHECK(zelkGlobalClose(global) && !zelkGlobalClose(global));

    CHECK(zelkGlobalFileNameSplit("r:b/x", &parts) && strcmp(parts.path, "b/x") == 0);
    CHECK(!zelkGlobalFileNameSplit("b/x", &parts) && strcmp(parts.region, "r") == 0);
    CHECK(zelkGlobalFileNameConcat(&parts, name, 256) && strcmp(name, "r:b/x") == 0);
    CHECK(!zelkGlobalFileNameConcat(&parts, name, 255));
    return 0;
}

int useEveryFunction(uint32_t catalogPort, uint32_t locationPort) {
    ZELKConfig config = configOf(catalogPort);
    ZELKHandle fs, none = {NULL};
    ZELKFileHandle wrong;
    ZELKSystemInfo info;
    ZELKRedundanceCap caps[5];
    uint32_t number = 0;
    int line;
    config.password = "wrong";
    CHECK(!isZELKHandleValid(zelkCreate(&config)) && zelkGetLastError() == -60001);
    config.password = "secret";
    fs = zelkCreate(&config);
    CHECK(isZELKHandleValid(fs) && !isZELKHandleValid(none) && !zelkClose(none));
    wrong.record = fs.record;
    CHECK(!isZELKFileHandleValid(wrong) && zelkRead(wrong, NULL, 1) == -1);

    CHECK(zelkSetStateCallBack(fs, onState) && zelkSetStateCallBack(fs, NULL));
    CHECK(zelkSetOption(fs, 5, &number, sizeof number));
    CHECK(zelkGetOption(fs, 2, &number, sizeof number) && number == 10000);
    CHECK(zelkGetSystemInfo(fs, &info) && info.totalNodes == 6);
    CHECK(zelkGetRedundanceCaps(fs, caps, 4) == -2);
    CHECK(zelkGetRedundanceCaps(fs, caps, 5) == 5 && caps[3].dataNum == 4);
    if ((line = useBucket(fs))) return line;
    CHECK(zelkClose(fs) && !zelkClose(fs) && !isZELKHandleValid(fs));
    return useRegions(catalogPort, locationPort);
}
