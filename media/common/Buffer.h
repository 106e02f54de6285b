#pragma once

#include <climits>
#include <cstdint>
#include <cstring>
#include <memory>
#include <new>
#include <utility>

namespace Norvale::Media {

// What a library answers when a buffer call fails.
struct BufferErrors {
    int parameter;  // no data
    int full;       // no room without growing
    int memory;
};

// The bytes of one frame or header that is being put together. Each library gives it its own
// error codes: using CDynamicBuffer = Media::DynamicBuffer<BufferErrors{6, 12, 13}>;
//
// An append that asks for it keeps the storage it replaces until the next growth or Clear, so
// that pointers into it stay good that long.
template <BufferErrors kErrors>
class DynamicBuffer {
  public:
    DynamicBuffer() = default;
    DynamicBuffer(const DynamicBuffer&) = delete;
    DynamicBuffer& operator=(const DynamicBuffer&) = delete;

    uint8_t* data() const { return m_pBuffer.get(); }
    int size() const { return m_nDataLen; }
    int capacity() const { return m_nMaxSize; }

    // Drops everything and takes `capacity` zeroed bytes.
    int Init(int capacity) {
        m_nDataLen = m_nMaxSize = 0;
        m_pSafeBuffer.reset();
        m_pBuffer.reset();
        if (capacity < 0) return kErrors.parameter;
        m_pBuffer.reset(new (std::nothrow) uint8_t[static_cast<size_t>(capacity)]());
        if (!m_pBuffer) return kErrors.memory;
        m_nMaxSize = capacity;
        return 0;
    }

    // Appends without growing.
    int StaticAppendBuffer(const void* data, int size) {
        if (!data || size < 0) return kErrors.parameter;
        if (size > m_nMaxSize - m_nDataLen) return kErrors.full;
        if (!m_pBuffer) return kErrors.memory;
        std::memcpy(m_pBuffer.get() + m_nDataLen, data, static_cast<size_t>(size));
        m_nDataLen += size;
        return 0;
    }

    // Appends, growing at most once. The data may lie in this buffer itself.
    int AppendBuffer(const void* data, int size, bool keepOld = false) {
        if (!data || size < 0) return kErrors.parameter;
        Storage old;
        if (int error = makeRoom(size, old)) return error;
        if (size) std::memcpy(m_pBuffer.get() + m_nDataLen, data, static_cast<size_t>(size));
        m_nDataLen += size;
        if (old) m_pSafeBuffer = keepOld ? std::move(old) : nullptr;
        return 0;
    }

    // Appends `size` bytes for the caller to write, and returns where they begin; null, with
    // nothing appended, when memory runs out.
    uint8_t* extend(int size) {
        Storage old;
        if (size < 0 || makeRoom(size, old) != 0) return nullptr;
        if (old) m_pSafeBuffer.reset();
        return m_pBuffer.get() + std::exchange(m_nDataLen, m_nDataLen + size);
    }

    // Grows by one step.
    int ReAlloc(bool keepOld = false) {
        if (m_nMaxSize == 0) return Init(kFirstSize);
        Storage old;
        if (int error = replaceStorage(nextCapacity(m_nMaxSize), old)) return error;
        m_pSafeBuffer = keepOld ? std::move(old) : nullptr;
        return 0;
    }

    // Forgets the bytes; the storage stays.
    void Clear() {
        m_nDataLen = 0;
        m_pSafeBuffer.reset();
    }

  private:
    using Storage = std::unique_ptr<uint8_t[]>;

    static constexpr int kFirstSize = 16384;
    static constexpr int kDoublingLimit = 256000;
    static constexpr int kStep = 65536;

    static int64_t nextCapacity(int64_t capacity) {
        if (capacity == 0) return kFirstSize;
        return capacity > kDoublingLimit ? capacity + kStep : capacity * 2;
    }

    int makeRoom(int size, Storage& old) {
        if (size <= m_nMaxSize - m_nDataLen) return 0;
        int64_t capacity = m_nMaxSize;
        while (capacity - m_nDataLen < size) capacity = nextCapacity(capacity);
        return replaceStorage(capacity, old);
    }

    int replaceStorage(int64_t capacity, Storage& old) {
        if (capacity > INT_MAX) return kErrors.memory;
        Storage fresh(new (std::nothrow) uint8_t[static_cast<size_t>(capacity)]);
        if (!fresh) return kErrors.memory;
        if (m_nDataLen) std::memcpy(fresh.get(), m_pBuffer.get(), static_cast<size_t>(m_nDataLen));
        old = std::exchange(m_pBuffer, std::move(fresh));
        m_nMaxSize = static_cast<int>(capacity);
        return 0;
    }

    Storage m_pBuffer;
    Storage m_pSafeBuffer;  // the storage that the last growth replaced, when it was asked to stay
    int m_nMaxSize = 0;
    int m_nDataLen = 0;
};

}  // namespace Norvale::Media
