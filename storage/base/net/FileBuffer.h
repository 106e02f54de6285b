#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Norvale::NetFramework {

// The free buffer memory of all files, in blocks of 128 KiB.
class CNBufPool {
  public:
    static constexpr unsigned kBlockSize = 131072;
    using Block = std::unique_ptr<char[]>;

    static CNBufPool& instance();

    CNBufPool();
    Block Pop();  // an empty pool makes a new one
    void Push(Block block);
    int Size();

  private:
    std::mutex m_mutex;
    std::vector<Block> m_free;
};

// A piece of a file: what was read from it, or is to be written to it. Belongs to the file's
// callers while it is idle, else to the file threads.
class CNFileBuf {
  public:
    enum State { idle, reading, writing };

    ~CNFileBuf() { Reset(); }

    // Bytes copied between the caller and the buffer, from `offset` of the file on, which lies in
    // the valid bytes or, for a write, right behind them.
    unsigned Read(void* to, unsigned length, int64_t offset) const;
    unsigned Write(const void* from, unsigned length, int64_t offset);

    std::span<const char> bytes() const { return {m_memory.get(), m_buf_offset}; }
    // For reading from the device: the memory behind the valid bytes, of which `count` become
    // valid.
    std::span<char> room() { return {Malloc() + m_buf_offset, kSize - m_buf_offset}; }
    void fill(unsigned count) { m_buf_offset += count; }

    void Assign(int64_t offset) { m_file_offset = offset; }
    void Reset();  // unassigned, without memory

    bool isAssigned() const { return m_file_offset >= 0; }
    bool covers(int64_t offset) const {
        return isAssigned() && offset >= m_file_offset && offset - m_file_offset < kSize;
    }
    int64_t begin() const { return m_file_offset; }
    int64_t end() const { return m_file_offset + m_buf_offset; }  // of the valid bytes
    bool isFull() const { return m_buf_offset == kSize; }

    static constexpr unsigned kSize = CNBufPool::kBlockSize;

    State state = idle;
    bool dirty = false;  // holds bytes that are not written yet
    bool endOfFile = false;

  private:
    char* Malloc();

    uint32_t m_buf_offset = 0;   // valid bytes
    int64_t m_file_offset = -1;  // of the first byte; -1: unassigned
    CNBufPool::Block m_memory;
};

}  // namespace Norvale::NetFramework
