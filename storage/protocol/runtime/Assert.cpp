#include "storage/protocol/runtime/Assert.h"

#include <cstdlib>

#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"

namespace Norvale::ZELK::Detail {

void assertionFailed(const char* expr, const char* file, const char* function, int line) {
    zelkLogFatal("Assert fail:%s, file %s, function %s, line %d\n", expr, file, function, line);
    CLog::instance()->syncLog();
    abort();
}

}  // namespace Norvale::ZELK::Detail
