#pragma once

#include <vector>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avremux {

// Some sources of H.264 send their parameter sets once, in front of all pictures. Where the key
// picture behind them was lost, they stand in front of others, with which no output begins: the
// first key picture gets them then.
class EarlySets {
  public:
    // Takes the pictures in their order. What it changes has bytes of this object.
    void put(SP_FRAME_INFO& picture);

  private:
    std::vector<uint8_t> m_sets;     // with their start codes
    std::vector<uint8_t> m_picture;  // the first key picture, with them
    bool m_isOver = false;
};

}  // namespace Norvale::Avremux
