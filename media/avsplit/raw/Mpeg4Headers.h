#pragma once

#include "media/avsplit/es/MPEG4ESParser.h"

namespace Norvale::Avsplit {

// How far into a frame headers are looked for.
inline constexpr int kLongestMpeg4Head = 100;

// Describes a picture of MPEG-4 by its headers: kind, size, rate and, where a recorder has put
// one, time. What they leave out is taken from the key frame before it.
void readMpeg4Headers(CMPEG4ESParser& parser, const SP_FRAME_INFO& before, SP_FRAME_INFO& frame);

}  // namespace Norvale::Avsplit
