#pragma once

#include "platform/infra/FileSystem.h"

namespace Norvale::Infra {

// This system's own files, through the C library. Handles are stdio streams.
class FileDefaultOpt final : public IFileSystem {
  public:
    static FileDefaultOpt* instance();

    void* fopen(const char* path, const char* mode) override;
    int fclose(void* handle) override;
    size_t fread(void* buffer, size_t size, size_t count, void* handle) override;
    size_t fwrite(const void* buffer, size_t size, size_t count, void* handle) override;
    int fflush(void* handle) override;
    int fseek(void* handle, long offset, int origin) override;
    long ftell(void* handle) override;
    char* fgets(char* buffer, int size, void* handle) override;
    int fputs(const char* text, void* handle) override;
    int rename(const char* from, const char* to) override;
    int remove(const char* path) override;
    long findfirst(const char* pattern, FileInfo& info) override;
    int findnext(long search, FileInfo& info) override;
    int findclose(long search) override;
    int mkdir(const char* path) override;
    int rmdir(const char* path) override;
    int statfs(const char* path, unsigned long& userFree, unsigned long& total,
               unsigned long& free) override;
    int access(const char* path, int mode) override;
    int stat(const char* path, FileInfo& info) override;
    long writev(int descriptor, const io_vec* buffers, int count) override;
    int fseek64(void* handle, int64_t offset, int origin) override;
    int64_t ftell64(void* handle) override;

  private:
    template <class T>
    friend class Singleton;
    FileDefaultOpt() = default;
};

}  // namespace Norvale::Infra
