#pragma once

#include <atomic>
#include <utility>

namespace kbl {

// Base of objects that live until their last DRef is gone; inherited virtually,
// so that an object of several such classes has one count.
class DRefObj {
  public:
    DRefObj() = default;
    DRefObj(const DRefObj&) = delete;
    DRefObj& operator=(const DRefObj&) = delete;

    void AddRef() { m_count.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        if (m_count.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

  protected:
    virtual ~DRefObj() = default;

  private:
    std::atomic<int> m_count{0};
};

// Shares the ownership of a DRefObj.
template <typename T>
class DRef {
  public:
    DRef() = default;
    DRef(T* object) : m_object(object) {
        if (m_object) m_object->AddRef();
    }
    DRef(const DRef& other) : DRef(other.m_object) {}
    DRef(DRef&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    template <typename U>
    DRef(const DRef<U>& other) : DRef(other.get()) {}
    ~DRef() {
        if (m_object) m_object->Release();
    }
    DRef& operator=(DRef other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    friend bool operator==(const DRef& a, const DRef& b) { return a.m_object == b.m_object; }

  private:
    T* m_object = nullptr;
};

}  // namespace kbl
