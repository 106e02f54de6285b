#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <vector>

#include "storage/base/net/FileBuffer.h"
#include "storage/base/net/NetHandler.h"
#include "storage/base/net/StorDev.h"

namespace Norvale::NetFramework {

// A file that is read and written without waiting for the disk: callers use buffers, which the
// file threads (CFileThread) fill and write. Without these threads, or when the device does not
// want them, the device is used directly. Tells its owner, a handler, by messages how to go on.
//
// One thread uses a file at a time. It deletes itself after Close().
class CNFile : public CNetHandler {
  public:
    enum Message : unsigned {
        kCanWrite = 6,  // after a Write that took less than it was given
        kCanRead = 7,   // after a Read that gave less than it was asked for
        kFailed = 8,    // the device failed, or there was nothing to read into or write from
    };

    // `owner` is a handler's id. Takes over the device, a file of the system without one. Null
    // when it cannot be opened.
    static CNFile* Open(long owner, const char* path, const char* mode,
                        CNStorDev_IF* device = nullptr);

    // Buffers are 128 KiB, whatever size is asked; 0 for either value gives 4 of them. 0, or -1
    // while they hold bytes to be written or are in use.
    int SetBufferSize(unsigned size, unsigned count);

    // Both move the file's one offset, and return the bytes that they took at once. `eof` tells
    // that the last byte was read.
    int Read(void* buffer, unsigned length, bool& eof);
    int Write(const void* data, unsigned length);
    // Origin 1: from the present offset; else from the start. Directly used devices may know
    // others. 0, or -1.
    int Seek(long offset, int origin);

    int Stat(NFile_Info& info);  // as the file was when it was opened; 0, or the device's failure

    bool Close() override;  // writes what is left first
    int handle_close(CNetHandler* self) override;

    void handle_io();  // for the file threads: does what was asked of the device

  private:
    CNFile(long owner, CNStorDev_IF* device) : m_device(device), m_owner(owner) {}

    void tell(Message message) { Notify(m_owner, message, 0); }
    bool isDirect() const { return m_buffers.empty(); }
    int readDirectly(char* to, unsigned length, bool& eof);
    int writeDirectly(const char* from, unsigned length);

    CNFileBuf* findReadBuffer();
    CNFileBuf* findWriteBuffer();
    CNFileBuf* findBuffer(bool forWriting);
    CNFileBuf* takeBuffer();
    void release(CNFileBuf& buffer);
    void submitWrite(CNFileBuf& buffer);
    void submitAllBuffers();
    void ask(std::unique_lock<std::mutex>& lock);

    bool handleWrites(std::unique_lock<std::mutex>& lock);
    void handleRead(std::unique_lock<std::mutex>& lock, bool written);
    bool writeBuffer(CNFileBuf& buffer);
    bool readBuffer(CNFileBuf& buffer);
    bool isOverlapped(const CNFileBuf& buffer) const;
    bool hasBytesBehind(const CNFileBuf& buffer) const;
    void finish(std::unique_lock<std::mutex>& lock);

    // Used by the file threads, one at a time, or else directly by the callers.
    CNStorDev_IF* const m_device;
    const long m_owner;

    std::mutex m_mutex;  // guards all below; buffers that are not idle belong to the file threads
    std::optional<NFile_Info> m_info;
    std::vector<CNFileBuf> m_buffers;  // none: the device is used directly
    size_t m_nextToReuse = 0;
    int64_t m_offset = 0;
    std::deque<CNFileBuf*> m_writes;  // in the order of their submission
    CNFileBuf* m_read = nullptr;
    bool m_readerWaits = false;  // for kCanRead
    bool m_writerWaits = false;  // for kCanWrite
    bool m_asked = false;        // there is something to do for the file threads
    bool m_scheduled = false;    // one of them serves the file, or soon will
    bool m_closing = false;
};

}  // namespace Norvale::NetFramework
