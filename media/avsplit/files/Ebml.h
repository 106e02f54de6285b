#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <span>

// The binary form of Matroska: a file is a tree of elements, each of which is an id, the size of
// what follows, and its value or its children.
namespace Norvale::Avsplit::Ebml {

using Bytes = std::span<const uint8_t>;

// A number that tells its own length. `bytes` is 0 when the input is none, or cut short.
struct Number {
    uint64_t value = 0;
    size_t bytes = 0;

    uint64_t most() const { return (uint64_t{1} << 7 * bytes) - 1; }
    // As a difference, which may be negative.
    int64_t difference() const {
        return static_cast<int64_t>(value) - static_cast<int64_t>(most() / 2);
    }
};

inline Number readNumber(Bytes input) {
    const auto bytes = input.empty() ? 9 : static_cast<size_t>(std::countl_zero(input[0])) + 1;
    if (bytes > 8 || bytes > input.size()) return {};
    uint64_t value = input[0] & (0xFF >> bytes);
    for (uint8_t byte : input.subspan(1, bytes - 1)) value = value << 8 | byte;
    return {value, bytes};
}

// The beginning of an element.
struct Head {
    uint32_t id = 0;  // with its length mark; 0 for no element
    size_t bytes = 0;
    uint64_t size = 0;
    bool isSized = true;  // else it reaches to the next element of its level, or a higher one
};
inline constexpr size_t kLongestHead = 12;

inline Head readHead(Bytes input) {
    const Number id = readNumber(input);
    if (id.bytes == 0 || id.bytes > 4) return {};
    const Number size = readNumber(input.subspan(id.bytes));
    if (size.bytes == 0) return {};
    return {static_cast<uint32_t>(id.value | uint64_t{1} << 7 * id.bytes), id.bytes + size.bytes,
            size.value, size.value != size.most()};
}

struct Element {
    uint32_t id = 0;  // 0: there is no further one that is whole
    Bytes value;

    uint64_t number() const {
        uint64_t number = 0;
        for (uint8_t byte : value.first(std::min<size_t>(value.size(), 8)))
            number = number << 8 | byte;
        return number;
    }
};

// Takes the first of several elements off their front.
inline Element takeElement(Bytes& elements) {
    const Head head = readHead(elements);
    if (!head.id || head.size > elements.size() - head.bytes) return {};
    const Element element{head.id, elements.subspan(head.bytes, head.size)};
    elements = elements.subspan(head.bytes + head.size);
    return element;
}

}  // namespace Norvale::Avsplit::Ebml
