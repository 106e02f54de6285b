#pragma once

// The storage client's check of what its own code guarantees. Never for data of a peer or a
// file. It stays in release builds: logs at fatal level and aborts the process.
#define ZELK_ASSERT(expr)          \
    ((expr) ? static_cast<void>(0) \
            : ::Norvale::ZELK::Detail::assertionFailed(#expr, __FILE_NAME__, __func__, __LINE__))

namespace Norvale::ZELK::Detail {

[[noreturn]] void assertionFailed(const char* expr, const char* file, const char* function,
                                  int line);

}  // namespace Norvale::ZELK::Detail
