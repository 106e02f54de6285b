#pragma once

#include <memory>

#include "platform/infra/Assert.h"

namespace Norvale::Memory {

// An object with any number of owners, the last of which deletes it.
template <class T>
class TSharedPtr : public std::shared_ptr<T> {
  public:
    using std::shared_ptr<T>::shared_ptr;

    void reset() { std::shared_ptr<T>::reset(); }

    // Taking the pointer that is held already would delete it twice: a fatal error.
    template <class Y>
    void reset(Y* p) {
        INFRA_ASSERT(p == nullptr || p != this->get());
        std::shared_ptr<T>::reset(p);
    }
};

}  // namespace Norvale::Memory
