#pragma once

#include "media/avsplit/vendors/HikPrivateStream.h"
#include "media/avsplit/vendors/HikPsStream.h"

namespace Norvale::Avsplit {

// Which HIK format a frame has that another container holds, by its first bytes; 0 for neither.
int hikStreamType(const SP_FRAME_INFO& frame);

// Finds the payload in such frames when they are read back, in any order. Leaves frames of other
// stream types as they are.
class HikPayloads {
  public:
    // A program stream tells its streams in a key frame, which the read-back may never see. So the
    // parse shows it the first frame before anyone can know of it; all others change nothing.
    void Learn(int streamType, const SP_FRAME_INFO& frame);
    void Find(int streamType, SP_FRAME_INFO& frame);

  private:
    CHikPrivateStream m_hikPrivateStream;
    CHikPsStream m_hikPsStream;
    bool m_knowsHikPs = false;
};

}  // namespace Norvale::Avsplit
