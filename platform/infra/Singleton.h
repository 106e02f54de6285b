#pragma once

#include <atomic>
#include <cstddef>
#include <mutex>
#include <source_location>
#include <type_traits>

#include "platform/infra/AtExit.h"
#include "platform/infra/Log.h"

namespace Norvale::Infra {

// The one way in which process-wide objects are made: by the first caller, and never destroyed,
// since objects that end late at exit still call them. Write it as
//     static constinit Singleton<T> s_instance;
// in T's source file (not in a header: each library has its own), and befriend it in T.
template <class T>
class Singleton {
  public:
    constexpr Singleton() = default;

    // `atExit` runs at process exit, to stop the object's threads and flush its files.
    template <class AtExit = std::nullptr_t>
    T* instance(AtExit handler = nullptr,
                const std::source_location& where = std::source_location::current()) {
        if (T* made = m_instance.load(std::memory_order_acquire)) return made;
        std::lock_guard lock(m_mutex);
        if (T* made = m_instance.load(std::memory_order_relaxed)) return made;
        T* made = new T;
        m_instance.store(made, std::memory_order_release);
        if constexpr (!std::is_null_pointer_v<AtExit>) {
            if (!atExit(handler))
                logLibName(logLevelInfo, "libInfra", "%s:%s atexit failed, line : %d\n",
                           where.file_name(), "instance", static_cast<int>(where.line()));
        }
        return made;
    }

    // Null when nobody has asked for the object yet.
    T* existing() const { return m_instance.load(std::memory_order_acquire); }

  private:
    std::mutex m_mutex;
    std::atomic<T*> m_instance{nullptr};
};

}  // namespace Norvale::Infra
