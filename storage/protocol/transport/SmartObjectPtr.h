#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

namespace Norvale::ZELK {

// Handle of an object that counts its own references. The counting is left to the functions
// addObjectRef(T*) and releaseObject(T*), which both accept null. A handle made from a raw
// pointer takes over the reference that a new object starts with.
template <class T>
class TSmartObjectPtr {
  public:
    TSmartObjectPtr(std::nullptr_t = nullptr) {}
    explicit TSmartObjectPtr(T* object) : m_object(object) {}
    TSmartObjectPtr(const TSmartObjectPtr& other) : m_object(other.m_object) {
        addObjectRef(m_object);
    }
    TSmartObjectPtr(TSmartObjectPtr&& other) noexcept : m_object(other.detach()) {}

    // From a handle of a derived class.
    template <class U>
    requires std::is_convertible_v<U*, T*> TSmartObjectPtr(const TSmartObjectPtr<U>& other)
        : m_object(other.get()) {
        addObjectRef(m_object);
    }
    template <class U>
    requires std::is_convertible_v<U*, T*> TSmartObjectPtr(TSmartObjectPtr<U>&& other)
    noexcept : m_object(other.detach()) {}

    ~TSmartObjectPtr() { releaseObject(m_object); }

    TSmartObjectPtr& operator=(TSmartObjectPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    bool operator==(const TSmartObjectPtr& other) const { return m_object == other.m_object; }

    // Hands the reference to the caller.
    T* detach() { return std::exchange(m_object, nullptr); }

  private:
    T* m_object = nullptr;
};

// A second handle of the same object; null when it is of another class.
template <class T, class U>
TSmartObjectPtr<T> dynamic_pointer_cast(const TSmartObjectPtr<U>& other) {
    T* object = dynamic_cast<T*>(other.get());
    addObjectRef(object);
    return TSmartObjectPtr<T>(object);
}

}  // namespace Norvale::ZELK
