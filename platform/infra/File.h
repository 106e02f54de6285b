#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>

#include "platform/infra/FileSystem.h"

namespace Norvale::Infra {

// Both file classes of the runtime; they differ in the width of their positions. One thread uses
// a file at a time. Without an open file, reading and writing give -1, and positions 0.
template <class Position>
class TFile {
  public:
    static constexpr bool kLarge = sizeof(Position) == 8;
    using Length = std::conditional_t<kLarge, long, Position>;

    // One access mode and any of the others. Flags from shareExclusive to modeNoInherit and from
    // typeText on have no effect.
    enum OpenFlags : uint32_t {
        modeRead = 0,
        modeWrite = 1,
        modeReadWrite = 2,
        shareCompat = 0,
        shareExclusive = 16,
        shareDenyWrite = 32,
        shareDenyRead = 48,
        shareDenyNone = 64,
        modeNoInherit = 128,
        modeCreate = 4096,  // with modeReadWrite: creates or empties the file
        modeNoTruncate = 8192,
        typeText = 16384,
        typeBinary = 32768,
        osNoBuffer = 65536,
        osWriteThrough = 131072,
        osRandomAccess = 262144,
        osSequentialScan = 524288,
    };
    enum SeekPosition { begin = 0, current = 1, end = 2 };

    TFile();
    virtual ~TFile();
    TFile(const TFile&) = delete;
    TFile& operator=(const TFile&) = delete;

    // Closes what was open, then opens the file.
    virtual bool open(const char* name, uint32_t flags);
    virtual void close();

    // Opens a file and returns its whole content, which stays this object's until unload, close
    // or the next open; null for an empty file or one that cannot be read whole.
    virtual uint8_t* load(const char* name);
    virtual void unload();

    // Both return the bytes done, which are fewer than asked at the end of the file or on a full
    // disk.
    virtual long read(void* buffer, Length length);
    virtual long write(const void* buffer, Length length);

    // True when everything written is on the disk.
    virtual bool flush();
    // True when the system has everything written: others see it, and the end of this process loses
    // nothing. Far cheaper than flush.
    bool handOver();

    // Ends the file at a length and forgets what a failed write has left behind, which would stand
    // in the way of every later seek. The position is then the end.
    bool truncate(Position length);

    // The new position, or 0 on failure.
    virtual long seek(long offset, SeekPosition origin);
    virtual Position getPosition();
    virtual Position getLength();

    virtual char* gets(char* buffer, Length size);
    virtual long puts(const char* text);
    virtual bool isOpen();
    virtual long writev(const io_vec* buffers, int count);

    static bool stat(const char* path, FileInfo& info);
    static bool access(const char* path, int mode);
    static bool statFS(const char* path, unsigned long& userFree, unsigned long& total,
                       unsigned long& free);
    static bool removeDirectory(const char* path);
    static bool makeDirectory(const char* path);
    static bool remove(const char* path);
    static bool rename(const char* from, const char* to);

  private:
    struct Internal;

    template <class Step>
    size_t transfer(const char* verb, const char* lineEnd, Length length, Step step);
    Position tell();
    void moveTo(Position position);
    int descriptor();

    std::unique_ptr<Internal> m_internal;
};

extern template class TFile<uint64_t>;
extern template class TFile<uint32_t>;

// A file of any size.
class CLfsFile : public TFile<uint64_t> {};

// A file of less than 4 GiB.
class CFile : public TFile<uint32_t> {};

}  // namespace Norvale::Infra
