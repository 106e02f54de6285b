#include "storage/protocol/wire/PacketBuffer.h"

#include <algorithm>
#include <deque>
#include <mutex>

namespace Norvale::ZELK {
namespace {

constexpr size_t kLarge = 32 << 10;  // below that the heap is as fast
constexpr size_t kMaxIdle = 32 << 20;

class IdleBuffers {
  public:
    // The latest that fits and isn't much too large, since the processor may still have it cached.
    PacketBuffer take(size_t size) {
        std::lock_guard lock(m_mutex);
        const auto fits = [size](const Idle& each) {
            return each.size >= size && each.size / 2 <= size;
        };
        const auto found = std::find_if(m_buffers.rbegin(), m_buffers.rend(), fits);
        if (found == m_buffers.rend()) return nullptr;
        PacketBuffer buffer(found->memory.release(), {found->size});
        m_bytes -= found->size;
        m_buffers.erase(std::next(found).base());
        return buffer;
    }

    void put(char* memory, size_t size) {
        std::lock_guard lock(m_mutex);
        m_buffers.push_back({std::unique_ptr<char[]>(memory), size});
        for (m_bytes += size; m_bytes > kMaxIdle; m_buffers.pop_front())
            m_bytes -= m_buffers.front().size;
    }

  private:
    struct Idle {
        std::unique_ptr<char[]> memory;
        size_t size;
    };
    std::mutex m_mutex;  // guards what follows
    std::deque<Idle> m_buffers;
    size_t m_bytes = 0;
};

IdleBuffers& idleBuffers() {
    static IdleBuffers& leaked = *new IdleBuffers;  // packets may end after static objects
    return leaked;
}

}  // namespace

void GiveBackPacketBuffer::operator()(char* memory) const {
    if (size < kLarge)
        delete[] memory;
    else
        idleBuffers().put(memory, size);
}

PacketBuffer newPacketBuffer(size_t size) {
    if (size >= kLarge)
        if (PacketBuffer used = idleBuffers().take(size)) return used;
    return PacketBuffer(std::make_unique_for_overwrite<char[]>(size).release(), {size});
}

}  // namespace Norvale::ZELK
