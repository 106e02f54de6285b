#pragma once

#include <memory>

namespace Norvale::Avsplit {

// Shared ownership, used for file accessors: the last pointer deletes the accessor.
template <class T>
using CSPSmartPtr = std::shared_ptr<T>;

}  // namespace Norvale::Avsplit
