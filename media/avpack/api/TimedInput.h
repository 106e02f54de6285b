#pragma once

#include "media/avpack/include/sg_api.h"

// What the packager offers to the library beside it, and not to hosts.
namespace Norvale::Avpack {

// SG_InputFrame for a source that tells times: `time` says when the frame is to be shown or heard,
// in 90 kHz ticks. Pictures, all of which need one then, stand in the order of their times. Those
// that are decoded before others which are shown earlier have the time of decoding, and are shown
// `delay` later.
extern "C" SG_API int SG_InputTimedFrame(void* handle, const SGFrameInfo* frame, int64_t time,
                                         int64_t delay = 0);

}  // namespace Norvale::Avpack
