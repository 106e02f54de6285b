#pragma once

#include <string_view>

#include "media/common/Bytes.h"

// The binary form of Matroska: a file is a tree of elements, each of which is an id, the size of
// what follows, and its value or its children. Every writer returns the address behind it.
namespace Norvale::Avpack::Ebml {

inline uint8_t* writeNumber(uint8_t* to, uint64_t value, int bytes) {
    while (bytes-- > 0) to = Media::write8(to, static_cast<uint8_t>(value >> 8 * bytes));
    return to;
}

// Ids carry their own length mark, so that all their bytes are written.
inline uint8_t* writeId(uint8_t* to, uint32_t id) {
    return writeNumber(to, id, id < 1 << 8 ? 1 : id < 1 << 16 ? 2 : id < 1 << 24 ? 3 : 4);
}

// A size in a given number of bytes, 1 to 8. All bits set would mean that it is unknown.
inline uint8_t* writeSize(uint8_t* to, uint64_t size, int bytes) {
    return writeNumber(to, 1ull << 7 * bytes | size, bytes);
}
inline constexpr int kLong = 8;  // for sizes that are written again later
inline constexpr uint64_t kUnknownSize = (1ull << 56) - 1;

// The same in as few bytes as hold it.
inline uint8_t* writeSize(uint8_t* to, uint64_t size) {
    int bytes = 1;
    while (size >= (1ull << 7 * bytes) - 1) ++bytes;
    return writeSize(to, size, bytes);
}

// A number in its usual width, or in a larger one when it doesn't fit.
inline uint8_t* writeUnsigned(uint8_t* to, uint32_t id, uint64_t value, int bytes) {
    while (bytes < 8 && value >> 8 * bytes) bytes *= 2;
    return writeNumber(writeSize(writeId(to, id), static_cast<uint64_t>(bytes)), value, bytes);
}

inline uint8_t* writeBinary(uint8_t* to, uint32_t id, std::string_view value) {
    return Media::writeBytes(writeSize(writeId(to, id), value.size()), value.data(), value.size());
}

// An element around what `writeChildren` writes.
template <class Children>
uint8_t* writeParent(uint8_t* to, uint32_t id, int sizeBytes, Children writeChildren) {
    to = writeId(to, id);
    uint8_t* const children = to + sizeBytes;
    uint8_t* const end = writeChildren(children);
    writeSize(to, static_cast<uint64_t>(end - children), sizeBytes);
    return end;
}

}  // namespace Norvale::Avpack::Ebml
