#pragma once

#include "media/avsplit/framework/LogicData.h"
#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

// The audio blocks of the old recorders: 00 00 01 F0, codec, sample rate code, data length, with 8
// reserved bytes in the longer form; then the data.
enum OldAudioHead { kShortAudioHead = 8, kLongAudioHead = 16 };

// Describes the block at `start`, all but the stream type and the sequence number. False until the
// block and the four bytes behind it are in the window, or the input's end.
bool buildOldAudioBlock(CLogicData& window, int start, OldAudioHead head, SP_FRAME_INFO& frame);

}  // namespace Norvale::Avsplit
