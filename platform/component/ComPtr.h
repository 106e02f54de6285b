#pragma once

#include <utility>

#include "platform/component/SharedPtr.h"
#include "platform/component/Unknown.h"

namespace Norvale::Component {

// A counted reference to a component and to the client that uses it.
template <class T>
class TComPtr {
  public:
    TComPtr() = default;
    TComPtr(T* component, Memory::TSharedPtr<CClient> client)
        : m_component(component), m_client(std::move(client)) {
        if (m_component) m_component->addRef();
    }
    TComPtr(const TComPtr& other) : TComPtr(other.m_component, other.m_client) {}
    TComPtr(TComPtr&& other) noexcept
        : m_component(std::exchange(other.m_component, nullptr)),
          m_client(std::move(other.m_client)) {}
    TComPtr& operator=(TComPtr other) noexcept {
        std::swap(m_component, other.m_component);
        std::swap(m_client, other.m_client);
        return *this;
    }
    ~TComPtr() {
        if (m_component) m_component->release();
    }

    T* operator->() const {
        m_component->setAsCurrentUser(m_client.get());
        return m_component;
    }
    explicit operator bool() const { return m_component != nullptr; }

  private:
    T* m_component = nullptr;
    Memory::TSharedPtr<CClient> m_client;
};

}  // namespace Norvale::Component
