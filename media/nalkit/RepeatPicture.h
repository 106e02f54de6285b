#pragma once

#include <cstdint>

#include "media/nalkit/Context.h"

namespace Norvale::Nalkit {

// Repeats the latest frame, in one unit or in one for each field that was read of it, with all
// macroblocks skipped. Returns the bytes written, or -1 when the context or the capacity does not
// allow for it.
int writeRepeatPicture(const H264_PARSER_CTX& context, uint8_t* out, size_t capacity);

}  // namespace Norvale::Nalkit
