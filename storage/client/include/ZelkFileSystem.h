#pragma once

#include <memory>

#include "ZelkLists.h"

namespace Norvale::ZELK {

class CFileInternal;
class CZFileSystemInternal;
struct CBucketInternal;

// The storage client of one region:
//
//     CZFileSystem fileSystem;
//     if (!fileSystem.initialize({.address = "10.1.1.2", .port = 9000, .userName = "u",
//                                 .password = "p"}))
//         puts(getErrorMsg(getLastError()));
//     CFile file = fileSystem.create("bucket/name", 4, 2, true);
//
// Every operation returns false, an empty handle, 0 or -1 when it fails, and the reason is the
// calling thread's last error.
ZELK_API int getLastError();
ZELK_API const char* getErrorMsg(int code);  // "" for a code without a text

// For hosts that handle fatal signals themselves: no crash report is written. Before anything else
// of the library is made; false afterwards.
ZELK_API bool disableBacktrace();

// An open file. Copies share it; the last one closes it. Not for use by two threads at once.
class ZELK_API CFile {
  public:
    CFile() = default;
    explicit CFile(std::shared_ptr<CFileInternal> file);

    bool isValid() const;
    bool getFileName(char* buffer, uint32_t length) const;  // "bucket/name"; false when it's longer
    bool setListener(IFileListener* listener);              // gets this handle

    // The number of bytes taken, which may be fewer, also 0, when they come faster than they are
    // stored: write the rest again.
    int write(const char* buffer, uint32_t length);
    // The number of bytes read, 0 when they are still on their way, -2 at the end. With the option
    // zelkOptSyncWrite it waits for them.
    int read(char* buffer, uint32_t length);
    bool seek(int64_t offset, FileLocation location);
    int64_t tell() const;
    bool stat(FileStat& stat);

    // For this file: the concurrent limit and cache size before its first use, and whether calls
    // wait until the data is stored or there.
    bool setOption(ZELKOption option, const void* value, uint32_t length);
    bool getOption(ZELKOption option, void* value, uint32_t length);

    // Stores what was written and empties the handle, also when it returns false.
    bool close();

  private:
    bool isUsable() const;

    std::shared_ptr<CFileInternal> m_internal;
};

// A bucket. Copies share it. Usable as long as its file system is open.
class ZELK_API CBucket {
  public:
    CBucket() = default;
    explicit CBucket(std::shared_ptr<CBucketInternal> bucket);

    bool isValid() const;
    bool getName(char* buffer, uint32_t length) const;

    // Add up to `count` entries to a list: of names between begin and end, which may be null;
    // or, with the delimiter "/", of one directory, whose name ends in "/", behind `begin`.
    bool list(const char* begin, const char* end, uint32_t count, CFileList& files);
    bool list(const char* begin, const char* end, uint32_t count, CNameList& names);
    bool list(const char* dir, const char* delimiter, const char* begin, uint32_t count,
              CFileList& files);

    bool getPrivilege(AccessPrivilege& privilege);
    bool setPrivilege(AccessPrivilege privilege);
    bool getCapacity(uint64_t& capacity, uint64_t& used);  // bytes
    bool setCapacity(uint64_t capacity);

  private:
    bool isUsable() const;

    std::shared_ptr<CBucketInternal> m_internal;
};

// initialize once, close once; a failed initialize may be repeated. Handles may outlive it. A
// forked child doesn't use the library: it may end, or run another program.
class ZELK_API CZFileSystem {
  public:
    CZFileSystem();
    ~CZFileSystem();
    CZFileSystem(const CZFileSystem&) = delete;
    CZFileSystem& operator=(const CZFileSystem&) = delete;

    bool initialize(const Config& config);
    bool close();  // false, and all goes on, while a file is open
    bool isOpen() const;

    bool setListener(IZELKListener* listener);
    bool setOption(ZELKOption option, const void* value,
                   uint32_t length);  // also before initialize
    bool getOption(ZELKOption option, void* value, uint32_t length);
    bool getSystemInfo(SystemInfo& info);
    bool getRedundanceCaps(CRedundanceCaps& caps);

    CBucket createBucket(const char* name);
    CBucket getBucket(const char* name);
    bool removeBucket(const char* name);
    bool listBucket(CToken& token, uint32_t count, CNameList& names);  // adds a page

    // Paths are "bucket/name"; the name may have more slashes. Small files have up to 100 MiB and
    // share their storage.
    CFile create(const char* path, unsigned short dataNum, unsigned short parityNum, bool bigFile);
    CFile open(const char* path, FileMode mode);  // for reading
    bool remove(const char* path);
    bool rename(const char* oldPath, const char* newPath);  // inside one bucket

  private:
    std::unique_ptr<CZFileSystemInternal> m_internal;
};

}  // namespace Norvale::ZELK
