#include "bindings/zelkadapter/Handles.h"

using namespace Norvale;
using namespace Norvale::ZelkAdapter;

int isZELKGlobalHandleValid(ZELKGlobalHandle handle) {
    return find(handle) != nullptr;
}

ZELKGlobalHandle zelkGlobalCreate(const ZELKConfig* config, int isSingleDomain) {
    if (!config) return nullptr;
    auto global = std::make_unique<ZELK::CZGlobalFileSystem>();
    if (!global->initialize(configOf(*config), isSingleDomain != 0)) return nullptr;
    return reinterpret_cast<ZELKGlobalHandle>(
        GlobalRecord::create({std::move(global), isSingleDomain != 0}));
}

int zelkGlobalClose(ZELKGlobalHandle global) {
    return GlobalRecord::release(global) != nullptr;
}

// A region's file system stays with the global one; that of a single domain is the caller's.
ZELKHandle zelkGlobalGetFileSystem(ZELKGlobalHandle global, const char* region) {
    Global* found = find(global);
    ZELK::CZFileSystem* object = found ? found->object->getFileSystem(region) : nullptr;
    if (!object) return {nullptr};
    std::unique_ptr<ZELK::CZFileSystem> own(found->isSingleDomain ? object : nullptr);
    return {FileSystemRecord::create({std::move(own), object})};
}

int zelkGlobalListRegion(ZELKGlobalHandle global, ZELKRegionInfo* regions) {
    Global* found = find(global);
    ZELK::CRegionList list;
    if (!found || !found->object->listRegion(list)) return -1;
    for (uint32_t i = 0; i < list.size(); ++i) {
        copyText(list.getVip(i), regions[i].vip);
        regions[i].port = list.getPort(i);
        copyText(list.getName(i), regions[i].name);
        copyText(list.getNickName(i), regions[i].nickName);
    }
    return static_cast<int>(list.size());
}

int zelkGlobalGetOption(ZELKGlobalHandle global, ZELKOptionNumber option, void* value,
                        uint32_t length) {
    Global* found = find(global);
    return found && found->object->getOption(static_cast<ZELK::ZELKOption>(option), value, length);
}

int zelkGlobalSetOption(ZELKGlobalHandle global, ZELKOptionNumber option, const void* value,
                        uint32_t length) {
    Global* found = find(global);
    return found && found->object->setOption(static_cast<ZELK::ZELKOption>(option), value, length);
}

int zelkGlobalSetStateCallBack(ZELKGlobalHandle, ZELKStateCallBack) {
    return 0;
}

static_assert(sizeof(ZelkRegionFileName) == sizeof(ZELK::CZGlobalFileSystem::ZelkRegionFileName));

int zelkGlobalFileNameSplit(const char* fullName, ZelkRegionFileName* parts) {
    ZELK::CZGlobalFileSystem::ZelkRegionFileName result{};
    if (!parts || !ZELK::CZGlobalFileSystem::split(fullName, result)) return 0;
    memcpy(parts, &result, sizeof *parts);
    return 1;
}

int zelkGlobalFileNameConcat(const ZelkRegionFileName* parts, char* buffer, uint32_t length) {
    if (!parts) return 0;
    ZELK::CZGlobalFileSystem::ZelkRegionFileName copy;
    memcpy(&copy, parts, sizeof copy);
    copy.region[63] = copy.bucket[63] = copy.file[255] = copy.path[255] = 0;
    return ZELK::CZGlobalFileSystem::concat(copy, buffer, length);
}
