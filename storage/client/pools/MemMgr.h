#pragma once

#include <cstdlib>
#include <cstring>
#include <memory>
#include <mutex>
#include <new>
#include <vector>

#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

// Recycled objects of one type, cut from pages of 128 KiB. They stay constructed while they are
// idle and keep the memory that they own. Marks around each find writes past its ends and
// objects given back twice; both end the process. Thread-safe.
template <class T>
class CMemMgr {
  public:
    static constexpr size_t kPageSize = 131072;

    CMemMgr() = default;
    ~CMemMgr() { logLeaks(); }
    CMemMgr(const CMemMgr&) = delete;
    CMemMgr& operator=(const CMemMgr&) = delete;

    T* get() {
        std::unique_lock lock(m_mutex);
        if (!m_current || m_current->free.empty()) m_current = findPage();
        NodeType* node = m_current->free.back();
        m_current->free.pop_back();
        lock.unlock();
        ZELK_ASSERT(node->check(s_free));
        node->front.state = s_used;
        return &node->element;
    }

    void put(T* element) {
        ZELK_ASSERT(element);
        auto* node = reinterpret_cast<NodeType*>(reinterpret_cast<char*>(element) -
                                                 offsetof(NodeType, element));
        ZELK_ASSERT(node->check(s_used));
        node->front.state = s_free;
        std::lock_guard lock(m_mutex);
        node->page->free.push_back(node);
    }

    // Frees the pages of which nothing is in use.
    void reserve() {
        std::lock_guard lock(m_mutex);
        m_current = nullptr;
        std::erase_if(m_pool, [](const auto& page) { return page->free.size() == element_count; });
    }

    void logLeaks() const {
        std::lock_guard lock(m_mutex);
        for (const auto& page : m_pool) {
            const size_t used = element_count - page->free.size();
            if (used > 0)
                zelkLogError("[MEMMGR:%s:%d] mem leak %d!\n", __func__, __LINE__,
                             static_cast<int>(used));
        }
    }

    size_t allocated() const {  // bytes in pages
        std::lock_guard lock(m_mutex);
        return m_pool.size() * kPageSize;
    }

  private:
    static constexpr unsigned char s_free = 0xF1;
    static constexpr unsigned char s_used = 0x1F;
    static constexpr unsigned char s_front[7] = {0xc2, 0xf3, 0xb1, 0x9c, 0xc2, 0xf3, 0xb1};
    static constexpr unsigned char s_back[8] = {0xa9, 0xb7, 0xaf, 0x2a, 0xb1, 0xa2, 0xcf, 0xa1};

    struct PageNode;

    struct NodeType {
        explicit NodeType(PageNode* owner) : page(owner) {
            memcpy(front.mark, s_front, sizeof s_front);
            memcpy(back, s_back, sizeof s_back);
        }
        bool check(unsigned char state) const {
            return memcmp(front.mark, s_front, sizeof s_front) == 0 && front.state == state &&
                   memcmp(back, s_back, sizeof s_back) == 0;
        }

        struct {
            unsigned char mark[sizeof s_front];
            unsigned char state = s_free;
        } front;
        T element{};
        unsigned char back[sizeof s_back];
        PageNode* const page;
    };
    static constexpr size_t element_count = kPageSize / sizeof(NodeType);

    struct PageNode {
        PageNode() : memory(static_cast<NodeType*>(malloc(kPageSize))) {
            ZELK_ASSERT(memory && "no mem");
            free.reserve(element_count);
            for (size_t i = 0; i < element_count; i++)
                free.push_back(new (memory + i) NodeType(this));
        }
        ~PageNode() {  // nothing is in use
            for (NodeType* node : free) {
                ZELK_ASSERT(node->check(s_free));
                node->~NodeType();
            }
            ::free(memory);
        }
        PageNode(const PageNode&) = delete;
        PageNode& operator=(const PageNode&) = delete;

        NodeType* const memory;
        std::vector<NodeType*> free;
    };

    PageNode* findPage() {
        for (const auto& page : m_pool)
            if (!page->free.empty()) return page.get();
        return m_pool.emplace_back(std::make_unique<PageNode>()).get();
    }

    mutable std::mutex m_mutex;  // guards what follows, the pages' free lists too
    std::vector<std::unique_ptr<PageNode>> m_pool;
    PageNode* m_current = nullptr;  // served last
};

}  // namespace Norvale::ZELK
