#pragma once

#include <cstdint>
#include <cstdio>
#include <string>

namespace Norvale::NetFramework {

struct NFile_Info {
    uint64_t changeTime = 0;  // seconds since 1970
    uint64_t accessTime = 0;
    uint64_t modificationTime = 0;
    uint64_t size = 0;
    uint32_t attributes = 0;
    char name[256] = "";
};

// What a CNFile stores its bytes on. It is called from one thread at a time, except for Stat.
class CNStorDev_IF {
  public:
    virtual ~CNStorDev_IF() = default;

    virtual int Open(const char* path, const char* mode) = 0;  // 0, or -1
    virtual void Close() = 0;  // the last call; the device may be gone afterwards

    // The bytes written or read, 0 at the end of the file, -1 for a failure.
    virtual int Write(const void* data, unsigned length) = 0;
    virtual int Read(void* buffer, unsigned length) = 0;

    virtual int Seek(long offset, int origin) = 0;  // 0, or -1
    virtual int Stat(NFile_Info* info) = 0;         // 0, or -1

    virtual bool NeedAIO() { return true; }  // false: is used without buffers and file threads
};

// A file of the system. Deletes itself in Close.
class CDefaultStorDev : public CNStorDev_IF {
  public:
    int Open(const char* path, const char* mode) override;  // mode as for fopen
    void Close() override { delete this; }
    int Write(const void* data, unsigned length) override;
    int Read(void* buffer, unsigned length) override;
    int Seek(long offset, int origin) override;  // origin 0: the start, 1: the present place
    int Stat(NFile_Info* info) override;

  private:
    enum Direction { none, reading, writing };

    ~CDefaultStorDev() override;
    void turn(Direction direction);

    FILE* m_stream = nullptr;
    std::string m_path;
    Direction m_direction = none;
};

}  // namespace Norvale::NetFramework
