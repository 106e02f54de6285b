#include "platform/infra/Assert.h"

// The C library declares its assertion report only where assertions are on.
#undef NDEBUG
#include <assert.h>
#include <stdio.h>

namespace Norvale::Infra::Detail {

void assertionFailed(const char* expr, const char* /*function*/, const char* file, long line) {
    perror(expr);
    __assert(expr, file, static_cast<int>(line));
}

void assertionFailedMsg(const char* expr, const char* /*msg*/, const char* function,
                        const char* file, long line) {
    assertionFailed(expr, function, file, line);
}

}  // namespace Norvale::Infra::Detail
