#pragma once

#include "media/avpack/include/sg_api.h"
#include "media/common/Buffer.h"

namespace Norvale::Avpack {

// The growable buffer with this library's result codes.
using CDynamicBuffer = Media::DynamicBuffer<Media::BufferErrors{
    .parameter = SG_ERR_EMPTY_POINTER, .full = SG_ERR_MEMORY_OUT, .memory = SG_ERR_MEMORY_OUT}>;

}  // namespace Norvale::Avpack
