#pragma once

#include "media/nalkit/BitWriter.h"
#include "media/nalkit/SequenceSet.h"

namespace Norvale::Nalkit {

// Writes the payload of a sequence parameter set. Of the VUI only the timing is kept.
BitWriter H264_Parser_GenerateSeq_parameter_set_rbsp(const SequenceSet& set);

}  // namespace Norvale::Nalkit
