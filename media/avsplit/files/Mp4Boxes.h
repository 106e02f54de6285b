#pragma once

#include <cstdint>
#include <span>

#include "media/common/Bytes.h"

// The boxes of MP4 and QuickTime files, in memory. What reaches beyond the bytes that are there is
// not taken, so all that these functions give may be read.
namespace Norvale::Avsplit::Mp4 {

using Bytes = std::span<const uint8_t>;

struct Box {
    uint32_t type = 0;
    Bytes body;  // empty when there is no such box
};

// Takes the first of several boxes off their front; type 0 when no further one is whole.
inline Box takeBox(Bytes& boxes) {
    if (boxes.size() < 8) return {};
    uint64_t size = Media::readBe32(boxes.data());
    size_t head = 8;
    if (size == 0) size = boxes.size();  // to the end of what it is in
    if (size == 1 && boxes.size() >= 16) {
        size = Media::readBe64(boxes.data() + 8);
        head = 16;
    }
    if (size < head || size > boxes.size()) return {};
    const Box box{Media::readBe32(boxes.data() + 4), boxes.subspan(head, size - head)};
    boxes = boxes.subspan(size);
    return box;
}

// The first box of a type among several.
inline Bytes findBox(Bytes boxes, uint32_t type) {
    for (Box box = takeBox(boxes); box.type; box = takeBox(boxes))
        if (box.type == type) return box.body;
    return {};
}

// The first box of a type wherever it begins: some lie behind fields of unknown length.
inline Bytes searchBox(Bytes bytes, uint32_t type) {
    for (size_t at = 4; at + 4 <= bytes.size(); ++at) {
        if (Media::readBe32(&bytes[at]) != type) continue;
        Bytes rest = bytes.subspan(at - 4);
        return takeBox(rest).body;
    }
    return {};
}

// A number at a place of a box; 0 when the box is too short.
inline uint16_t number16(Bytes body, size_t at) {
    return at + 2 <= body.size() ? Media::readBe16(&body[at]) : uint16_t{0};
}
inline uint32_t number32(Bytes body, size_t at) {
    return at + 4 <= body.size() ? Media::readBe32(&body[at]) : 0;
}

// A table of equal entries. One that doesn't hold as many as it says has none.
class Table {
  public:
    // The count stands at `countAt`, the entries behind it.
    Table(Bytes body, size_t countAt, size_t entrySize) : m_entrySize(entrySize) {
        const size_t begin = countAt + 4;
        if (begin > body.size()) return;
        const uint64_t count = number32(body, countAt);
        if (count <= (body.size() - begin) / entrySize)
            m_entries = body.subspan(begin, count * entrySize);
    }
    size_t size() const { return m_entries.size() / m_entrySize; }
    // The first number of an entry, or the one `at` bytes behind it.
    uint32_t get(size_t i, size_t at = 0) const {
        return Media::readBe32(&m_entries[i * m_entrySize + at]);
    }
    uint64_t get64(size_t i) const { return Media::readBe64(&m_entries[i * m_entrySize]); }

  private:
    Bytes m_entries;
    size_t m_entrySize;
};

}  // namespace Norvale::Avsplit::Mp4
