#pragma once

// The base runtime's fatal check, for broken preconditions and failed system calls on objects
// that the runtime owns. Never for input data. It stays in release builds.
#define INFRA_ASSERT(expr)         \
    ((expr) ? static_cast<void>(0) \
            : ::Norvale::Infra::Detail::assertionFailed(#expr, __func__, __FILE_NAME__, __LINE__))

namespace Norvale::Infra::Detail {

// Both report on standard error, the current system error included, and abort the process.
[[noreturn]] void assertionFailed(const char* expr, const char* function, const char* file,
                                  long line);
[[noreturn]] void assertionFailedMsg(const char* expr, const char* msg, const char* function,
                                     const char* file, long line);

}  // namespace Norvale::Infra::Detail
