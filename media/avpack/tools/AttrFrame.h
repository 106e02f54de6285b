#pragma once

#include <array>

#include "media/avpack/include/sg_api.h"
#include "platform/component/AttrMap.h"

namespace Norvale::Avpack {

// The record of a frame that a component got with attributes.
class AttrFrame {
  public:
    // What only one of the input operations reads.
    enum Extra { kBitRate, kForeignStream };

    AttrFrame(const void* data, unsigned length, const Component::AttrMap& attributes, Extra extra);
    AttrFrame(const AttrFrame&) = delete;  // the record points at the blocks

    const SGFrameInfo* get() const { return &m_frame; }

  private:
    void readBlocks(const Component::AttrMap& attributes);

    SGFrameInfo m_frame{};
    std::array<SGBlockInfo, 15> m_blocks{};  // as many as the frame container can tell
};

}  // namespace Norvale::Avpack
