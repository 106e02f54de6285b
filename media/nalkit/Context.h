#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <new>
#include <optional>
#include <span>

#include "media/nalkit/DisplayOrder.h"
#include "media/nalkit/PictureSet.h"
#include "media/nalkit/SequenceSet.h"
#include "media/nalkit/SliceHeader.h"

namespace Norvale::Nalkit {

// Memory that only grows, and loses its content when it does.
class Storage {
  public:
    bool reserve(size_t size) {
        if (size <= m_capacity) return true;
        m_bytes.reset();
        m_bytes.reset(new (std::nothrow) uint8_t[size]);
        m_capacity = m_bytes ? size : 0;
        return m_capacity != 0;
    }
    uint8_t* data() const { return m_bytes.get(); }
    size_t capacity() const { return m_capacity; }

  private:
    std::unique_ptr<uint8_t[]> m_bytes;
    size_t m_capacity = 0;
};

// The latest parameter set of a kind, for the caller to read.
struct ParameterSetCopy {
    static constexpr size_t kUsualSize = 1024;

    Storage storage;
    int32_t length = 0;
};

// All that a handle remembers of its stream.
struct H264_PARSER_CTX {
    static constexpr size_t kUsualBufferSize = 1 << 20;

    Storage work;  // holds a unit without its emulation-prevention bytes

    std::array<SequenceSet, 32> sequenceSets{};
    std::array<PictureSet, 256> pictureSets{};
    SequenceSet activeSequenceSet{};  // of the latest slice, or read since
    PictureSet activePictureSet{};    // of the latest slice
    bool sequenceSetAccepted = false;
    ParameterSetCopy sequenceSetCopy;
    ParameterSetCopy pictureSetCopy;
    int32_t frameRate = 0;

    SliceHeader slice{};                    // the latest one
    std::optional<SliceHeader> firstField;  // of the latest frame, where that came as two fields
    DisplayOrder displayOrder;
    // Of the latest picture; 0 before the first one.
    int32_t width = 0;
    int32_t height = 0;
    int32_t codedWidth = 0;
    int32_t codedHeight = 0;
};

}  // namespace Norvale::Nalkit
