#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <vector>

#include "storage/client/pools/TrimThread.h"

namespace Norvale::ZELK {

// Recycled piece buffers of one size. A mark behind each buffer finds writes past its end and
// buffers given back twice; both end the process.
class CPieceData {
  public:
    explicit CPieceData(long size);  // a multiple of CPieceMgr::kAlignment
    ~CPieceData();
    CPieceData(const CPieceData&) = delete;
    CPieceData& operator=(const CPieceData&) = delete;

    char* get();
    void put(char* piece);
    void reserve();  // frees the idle buffers
    void logLeaks() const;

    long size() const { return m_size; }
    size_t created() const;  // in use and idle
    size_t idle() const;

  private:
    char* construct() const;
    unsigned char& state(char* piece) const;  // behind the mark

    const long m_size;
    mutable std::mutex m_mutex;  // guards what follows
    size_t m_created = 0;
    std::vector<char*> m_free;
};

// The piece buffers of the process, by size. Thread-safe; the contents of a new buffer are
// undefined. Idle buffers are freed every ten minutes.
class CPieceMgr {
  public:
    static constexpr long kAlignment = 16;  // of buffers and their sizes, for the vector code

    // Never destroyed: objects that end late at exit still give buffers back.
    static CPieceMgr* instance();

    char* get(long size);              // never null: without memory the process ends
    void put(void* piece, long size);  // the size that was asked for

    CPieceData* get_mgr(long size);  // the pool of exactly this size, made if missing
    void reserve();                  // frees all idle buffers now

  private:
    CPieceMgr();
    void stop();
    CPieceData* find(long size) const;  // null when there is none; needs m_mutex

    std::mutex m_mutex;  // guards m_pools; taken before a pool's own
    std::vector<std::unique_ptr<CPieceData>> m_pools;
    CTrimThread m_thread;
};

}  // namespace Norvale::ZELK
