#include "platform/infra/FileDefaultOpt.h"

#include <dirent.h>
#include <fcntl.h>
#include <stdio_ext.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/uio.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <string>

#include "platform/infra/Assert.h"
#include "platform/infra/Singleton.h"

namespace Norvale::Infra {
namespace {

constinit Singleton<FileDefaultOpt> s_instance;

constexpr size_t kStreamBuffer = 16384;

FILE* stream(void* handle) {
    return static_cast<FILE*>(handle);
}

// A stream opened for update has to be positioned between reading and writing.
FILE* toRead(void* handle) {
    if (__fwriting(stream(handle)) && __freadable(stream(handle)))
        ::fseeko(stream(handle), 0, SEEK_CUR);
    return stream(handle);
}
FILE* toWrite(void* handle) {
    if (__freading(stream(handle)) && __fwritable(stream(handle)))
        ::fseeko(stream(handle), 0, SEEK_CUR);
    return stream(handle);
}

void fill(FileInfo& info, const char* name, uint16_t attributes, const struct ::stat& status) {
    std::snprintf(info.name, sizeof info.name, "%s", name);
    info.attributes = attributes;
    info.changeTime = static_cast<uint64_t>(status.st_ctime);
    info.accessTime = static_cast<uint64_t>(status.st_atime);
    info.modifyTime = static_cast<uint64_t>(status.st_mtime);
    info.size = static_cast<uint64_t>(status.st_size);
}

}  // namespace

FileDefaultOpt* FileDefaultOpt::instance() {
    return s_instance.instance();
}

void* FileDefaultOpt::fopen(const char* path, const char* mode) {
    INFRA_ASSERT(mode != NULL);
    size_t len = std::strlen(mode);
    INFRA_ASSERT(len > 0);
    auto has = [mode](char letter) { return std::strchr(mode, letter) != nullptr; };
    int flags = O_RDONLY;
    if (has('+'))
        flags = O_RDWR;
    else if (!has('r') && (has('w') || has('a')))
        flags = O_WRONLY;
    if (has('a')) flags |= O_APPEND;
    if (has('w')) flags |= O_TRUNC;
    if (!has('r')) flags |= O_CREAT;

    int descriptor = ::open(path, flags, 0666);
    if (descriptor < 0) return nullptr;
    FILE* opened = ::fdopen(descriptor, mode);
    if (!opened) {
        ::close(descriptor);
        return nullptr;
    }
    std::setvbuf(opened, nullptr, _IOFBF, kStreamBuffer);
    // From here on the stream knows its position, and telling it costs no system call.
    ::fseeko(opened, 0, SEEK_CUR);
    return opened;
}

int FileDefaultOpt::fclose(void* handle) {
    return std::fclose(stream(handle));
}

size_t FileDefaultOpt::fread(void* buffer, size_t size, size_t count, void* handle) {
    return std::fread(buffer, size, count, toRead(handle));
}

size_t FileDefaultOpt::fwrite(const void* buffer, size_t size, size_t count, void* handle) {
    return std::fwrite(buffer, size, count, toWrite(handle));
}

int FileDefaultOpt::fflush(void* handle) {
    if (std::fflush(stream(handle)) != 0) return -1;
    // EINVAL: a pipe or device, which has nothing to force to a disk.
    return ::fsync(::fileno(stream(handle))) == 0 || errno == EINVAL ? 0 : -1;
}

int FileDefaultOpt::fseek(void* handle, long offset, int origin) {
    return std::fseek(stream(handle), offset, origin);
}

long FileDefaultOpt::ftell(void* handle) {
    return std::ftell(stream(handle));
}

char* FileDefaultOpt::fgets(char* buffer, int size, void* handle) {
    return std::fgets(buffer, size, toRead(handle));
}

int FileDefaultOpt::fputs(const char* text, void* handle) {
    return std::fputs(text, toWrite(handle));
}

int FileDefaultOpt::rename(const char* from, const char* to) {
    return std::rename(from, to);
}

int FileDefaultOpt::remove(const char* path) {
    return std::remove(path);
}

long FileDefaultOpt::findfirst(const char* pattern, FileInfo& info) {
    std::string folder = pattern;
    if (folder.ends_with('*')) folder.pop_back();
    DIR* opened = ::opendir(folder.c_str());
    if (!opened) return -1;
    long search = reinterpret_cast<long>(opened);
    if (findnext(search, info) == 0) return search;
    ::closedir(opened);
    return -1;
}

int FileDefaultOpt::findnext(long search, FileInfo& info) {
    if (search == 0) return -1;
    DIR* folder = reinterpret_cast<DIR*>(search);
    while (const dirent* entry = ::readdir(folder)) {
        if (entry->d_reclen > 259) continue;
        // A link without a target is described itself; an entry deleted meanwhile is skipped.
        struct ::stat status;
        if (::fstatat(::dirfd(folder), entry->d_name, &status, 0) != 0 &&
            ::fstatat(::dirfd(folder), entry->d_name, &status, AT_SYMLINK_NOFOLLOW) != 0)
            continue;
        int attributes = S_ISDIR(status.st_mode) ? 0x10 : 0;
        if (!(status.st_mode & S_IWUSR)) attributes |= 0x01;
        fill(info, entry->d_name, static_cast<uint16_t>(attributes), status);
        return 0;
    }
    return -1;
}

int FileDefaultOpt::findclose(long search) {
    return search == 0 ? -1 : ::closedir(reinterpret_cast<DIR*>(search));
}

int FileDefaultOpt::mkdir(const char* path) {
    return ::mkdir(path, 0777);
}

int FileDefaultOpt::rmdir(const char* path) {
    return ::rmdir(path);
}

int FileDefaultOpt::statfs(const char* path, unsigned long& userFree, unsigned long& total,
                           unsigned long& free) {
    userFree = total = free = 0;
    struct ::statvfs status;
    if (int error = ::statvfs(path, &status)) return error;
    userFree = status.f_frsize * status.f_bavail;
    total = status.f_frsize * status.f_blocks;
    free = status.f_frsize * status.f_bfree;
    return 0;
}

int FileDefaultOpt::access(const char* path, int mode) {
    return ::access(path, mode);
}

int FileDefaultOpt::stat(const char* path, FileInfo& info) {
    struct ::stat status;
    if (int error = ::stat(path, &status)) return error;
    fill(info, path, static_cast<uint16_t>(status.st_mode), status);
    return 0;
}

long FileDefaultOpt::writev(int descriptor, const io_vec* buffers, int count) {
    static_assert(sizeof(io_vec) == sizeof(iovec) &&
                  offsetof(io_vec, length) == offsetof(iovec, iov_len));
    return ::writev(descriptor, reinterpret_cast<const iovec*>(buffers), count);
}

int FileDefaultOpt::fseek64(void* handle, int64_t offset, int origin) {
    return ::fseeko(stream(handle), offset, origin);
}

int64_t FileDefaultOpt::ftell64(void* handle) {
    return ::ftello(stream(handle));
}

}  // namespace Norvale::Infra
