#pragma once

#include "media/common/LinkedBuffer.h"

namespace Norvale::Avsplit {

// Copies behind frames that were handed out.
using CLinkedBuffer = Media::LinkedBuffer;

}  // namespace Norvale::Avsplit
