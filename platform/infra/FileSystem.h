#pragma once

#include <cstddef>
#include <cstdint>

namespace Norvale::Infra {

// What stat and the directory search tell about a file. Times are seconds since 1970.
struct FileInfo {
    char name[260];
    uint16_t attributes;  // stat: the file's mode; search: 0x10 folder, 0x01 read-only
    uint64_t changeTime;
    uint64_t accessTime;
    uint64_t modifyTime;
    uint64_t size;
};

// One buffer of a gathered write; laid out like the system's iovec.
struct io_vec {
    const void* base;
    size_t length;
};

// Where the file classes get their files from. A handle is whatever fopen returned. A file
// system that serves CLfsFile overrides fseek64 and ftell64.
class IFileSystem {
  public:
    virtual ~IFileSystem() = default;

    virtual void* fopen(const char* path, const char* mode) = 0;
    virtual int fclose(void* handle) = 0;
    virtual size_t fread(void* buffer, size_t size, size_t count, void* handle) = 0;
    virtual size_t fwrite(const void* buffer, size_t size, size_t count, void* handle) = 0;
    virtual int fflush(void* handle) = 0;  // 0: all that was written is on the disk
    virtual int fseek(void* handle, long offset, int origin) = 0;
    virtual long ftell(void* handle) = 0;
    virtual char* fgets(char* buffer, int size, void* handle) = 0;
    virtual int fputs(const char* text, void* handle) = 0;
    virtual int rename(const char* from, const char* to) = 0;
    virtual int remove(const char* path) = 0;

    // The entries of a folder, given with or without a "*" at its end. Both return -1 at the end.
    virtual long findfirst(const char* pattern, FileInfo& info) = 0;  // a search handle
    virtual int findnext(long search, FileInfo& info) = 0;
    virtual int findclose(long search) = 0;

    virtual int mkdir(const char* path) = 0;
    virtual int rmdir(const char* path) = 0;
    virtual int statfs(const char* path, unsigned long& userFree, unsigned long& total,
                       unsigned long& free) = 0;  // bytes
    virtual int access(const char* path, int mode) = 0;
    virtual int stat(const char* path, FileInfo& info) = 0;
    virtual long writev(int descriptor, const io_vec* buffers, int count);
    virtual int fseek64(void* handle, int64_t offset, int origin);
    virtual int64_t ftell64(void* handle);
};

// Routes every path that begins with the prefix (a plain comparison of at most 255 characters) to
// a file system, which stays the caller's; null takes the first such route away. There are 31
// routes, and the oldest entry that fits wins. Set them before files are opened on them.
void hookFileSystem(const char* prefix, IFileSystem* fileSystem);

// The file system of a path: a hooked one, else FileDefaultOpt.
IFileSystem* findFileSystem(const char* path);

}  // namespace Norvale::Infra
