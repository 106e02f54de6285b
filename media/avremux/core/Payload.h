#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avremux {

// Tells of frames what only their bytes know, as their containers don't say it and the parser
// leaves it open.
class Payload {
  public:
    void describe(SP_FRAME_INFO& frame);

  private:
    bool isMpegAudio(std::span<const uint8_t> piece);

    bool m_isMpegAudio = false;      // sound without a name
    std::vector<uint8_t> m_unnamed;  // the last of it, where frames may begin
};

// Whether B pictures of that encoding may be such that others refer to.
bool mayReferToB(uint32_t encode);
// Whether other pictures may refer to this one.
bool isReference(std::span<const uint8_t> picture, uint32_t encode);
// A B picture to which none refers.
bool canBeLeftOut(const SP_FRAME_INFO& picture);

}  // namespace Norvale::Avremux
