#pragma once

#include <cstdint>
#include <string>

#include "media/avsplit/io/FileManipulate.h"
#include "media/avsplit/io/ZelkUrl.h"

namespace Norvale::Avsplit {

// The functions that this library uses of libZelkAdapter.so, which it loads from its own folder.
// Handles are that library's. A missing function is null.
struct ZelkFunctions {
    struct Config {
        const char* address = nullptr;
        uint32_t port = 0;
        const char* userName = nullptr;
        const char* password = nullptr;
        uint8_t reserved[120] = {};
    };
    static_assert(sizeof(Config) == 152);

    void* (*zelkCreate)(Config*) = nullptr;
    int (*zelkClose)(void* system) = nullptr;
    void* (*zelkOpenFile)(void* system, const char* name, int mode) = nullptr;
    int (*zelkRead)(void* file, char* buffer, uint32_t length) = nullptr;
    int (*zelkSeek)(void* file, int64_t offset, int from) = nullptr;
    int64_t (*zelkTell)(void* file) = nullptr;
    int (*zelkCloseFile)(void* file) = nullptr;
    int (*isZELKHandleValid)(void* system) = nullptr;
    int (*isZELKFileHandleValid)(void* file) = nullptr;

    bool load();  // false without the library or its zelkCreate
};

// A file of the storage cluster, read only. Holds a connection of its own from its making on.
class CZELKFile : public IFileManipulate {
  public:
    explicit CZELKFile(const URLInfo& url);
    ~CZELKFile() override;
    CZELKFile(const CZELKFile&) = delete;
    CZELKFile& operator=(const CZELKFile&) = delete;

    bool OpenFile(const char* name, OPEN_MODE mode) override;
    bool CloseFile() override;
    bool IsOpen() override;
    long WriteFile(const char*, long) override { return 0; }
    long ReadFile(void* buffer, long length) override;
    long GetSize() override;
    bool SetPos(long position, MOVE_MODE from) override;
    const char* GetFileName() override { return m_szFileName.c_str(); }

  private:
    ZelkFunctions m_zelk;
    bool m_bInited = false;
    void* m_zelkHandle = nullptr;
    void* m_fileHandle = nullptr;
    std::string m_szFileName;
    long m_fileSize = -1;  // not measured yet
};

}  // namespace Norvale::Avsplit
