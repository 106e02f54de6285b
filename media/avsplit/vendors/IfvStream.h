#pragma once

#include "media/avsplit/raw/RawH264Stream.h"

namespace Norvale::Avsplit {

// Raw H.264 under a type of its own.
class CIfvStream : public CRawH264Stream {
  public:
    int GetType() override { return SP_STREAM_TYPE_IFV; }
};

}  // namespace Norvale::Avsplit
