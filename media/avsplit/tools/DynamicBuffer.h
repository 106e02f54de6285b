#pragma once

#include "media/avsplit/include/avsplit.h"
#include "media/common/Buffer.h"

namespace Norvale::Avsplit {

// Bytes that are being put together; results are SP_RESULT codes.
using CDynamicBuffer = Media::DynamicBuffer<Media::BufferErrors{
    SP_ERROR_PARAMETER, SP_ERROR_BUFFER_OVERFLOW, SP_ERROR_SYSTEM_OUT_OF_MEMORY}>;

}  // namespace Norvale::Avsplit
