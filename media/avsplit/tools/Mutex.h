#pragma once

#include "media/common/Mutex.h"

namespace Norvale::Avsplit {

using CSPMutex = Media::Mutex;  // recursive
using CSPAutoMutexLock = Media::AutoLock;

}  // namespace Norvale::Avsplit
