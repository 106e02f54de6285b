#pragma once

#include "media/avsplit/framework/Told.h"

// What the parser offers to the library beside it, and not to hosts.
namespace Norvale::Avsplit {

// SP_GetOneFrame with what the source tells besides: the frame's own times, exactly.
extern "C" SP_API int SP_GetToldFrame(void* handle, SP_FRAME_INFO* frame, Told* told);

}  // namespace Norvale::Avsplit
