#include "storage/base/net/TsMemory.h"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <new>

#include "platform/infra/Mutex.h"

namespace Norvale::NetFramework {

namespace {

constexpr unsigned kClasses = 45;
constexpr unsigned kLargest = 229376;
constexpr uint32_t kNoClass = UINT32_MAX;

struct alignas(16) Block {  // stands before the caller's bytes
    uint32_t sizeClass;
    uint32_t size;
    Block* next;
};

constexpr unsigned classOf(unsigned size) {
    if (size == 0) size = 1;
    if (size <= 128) return (size - 1) / 8;
    if (size <= 256) return 16;
    if (size <= 512) return 17;
    if (size <= 1500) return 18;
    if (size <= 65536) return (size - 1) / 4096 + 19;
    return (size - 1) / 16384 + 31;
}

constexpr unsigned sizeOf(unsigned sizeClass) {
    if (sizeClass < 16) return (sizeClass + 1) * 8;
    if (sizeClass == 16) return 256;
    if (sizeClass == 17) return 512;
    if (sizeClass == 18) return 1500;
    if (sizeClass < 35) return (sizeClass - 18) * 4096;
    return (sizeClass - 30) * 16384;
}

constexpr unsigned maxCached(unsigned sizeClass) {
    if (sizeClass == 18) return 4096;
    if (sizeClass <= 20) return 2048;
    return sizeClass <= 36 ? 128 : 64;
}

Block* newBlock(uint32_t sizeClass, unsigned size) {
    void* memory = std::malloc(sizeof(Block) + size);
    if (!memory) throw std::bad_alloc();
    return new (memory) Block{sizeClass, size, nullptr};
}

class MemPool {
  public:
    ~MemPool() {
        for (Class& each : m_classes)
            while (Block* block = each.free) {
                each.free = block->next;
                std::free(block);
            }
    }

    Block* take(unsigned sizeClass) {
        Class& from = m_classes[sizeClass];
        Block* block = from.free;
        if (!block) return newBlock(sizeClass, sizeOf(sizeClass));
        from.free = block->next;
        --from.cached;
        return block;
    }

    bool put(Block* block) {
        Class& to = m_classes[block->sizeClass];
        if (to.cached >= maxCached(block->sizeClass)) return false;
        block->next = to.free;
        to.free = block;
        ++to.cached;
        return true;
    }

  private:
    struct Class {
        Block* free = nullptr;
        unsigned cached = 0;
    };
    std::array<Class, kClasses> m_classes;
};

Infra::CMutex& m_pool_mutex = *new Infra::CMutex;  // guards m_mem_pool
std::unique_ptr<MemPool>& m_mem_pool = *new std::unique_ptr<MemPool>;
thread_local std::unique_ptr<MemPool> t_pool;

void* do_malloc(MemPool* pool, unsigned size) {
    return (pool && size <= kLargest ? pool->take(classOf(size)) : newBlock(kNoClass, size)) + 1;
}

void do_free(MemPool* pool, void* memory) {
    if (!memory) return;
    Block* block = static_cast<Block*>(memory) - 1;
    if (!pool || block->sizeClass == kNoClass || !pool->put(block)) std::free(block);
}

}  // namespace

void* CTsMemory::Malloc(unsigned size) {
    Infra::CGuard guard(m_pool_mutex);
    return do_malloc(m_mem_pool.get(), size);
}

void CTsMemory::Free(void* block) {
    Infra::CGuard guard(m_pool_mutex);
    do_free(m_mem_pool.get(), block);
}

void* CTsMemory::TsMalloc(unsigned size) {
    return do_malloc(t_pool.get(), size);
}
void CTsMemory::TsFree(void* block) {
    do_free(t_pool.get(), block);
}

void CTsMemory::CreateMemPool() {
    t_pool = std::make_unique<MemPool>();
    Infra::CGuard guard(m_pool_mutex);
    if (!m_mem_pool) m_mem_pool = std::make_unique<MemPool>();
}

void CTsMemory::DestroyMemPool() {
    Infra::CGuard guard(m_pool_mutex);
    m_mem_pool.reset();
}

}  // namespace Norvale::NetFramework
