#pragma once

#include "storage/protocol/transport/ProtoHeader.h"
#include "storage/protocol/wire/BlockRecords.h"

// How the fields of a message body travel: as those of a record do, but for lists and data.
namespace Norvale::ZELK {

// A length and the bytes behind it, which the wire carries with a count of their own. The
// bytes stay the caller's until the message is serialised; then this refers to the copy in
// the packet, as it refers to the received packet after reading.
struct DataBlock {
    const char* data = nullptr;
    int length = 0;

    void print(std::ostringstream& out) const { out << length; }
};

template <class T>
long sizeOfBodyField(const T& field) {
    return sizeOfField(field);
}

template <class T>
long sizeOfBodyField(const std::vector<T>& list) {
    long size = 4;
    for (const T& element : list) size += sizeOfField(element);
    return size;
}

inline long sizeOfBodyField(const DataBlock& block) {
    if (!block.data) return 8;
    return block.length < 0 ? ProtoHeader::kMaxBodyLength + 1L : 9L + block.length;
}

template <class T>
bool writeBodyField(Serialization& out, T& field) {
    return writeField(out, field);
}

template <class T>
bool writeBodyField(Serialization& out, std::vector<T>& list) {
    if (out.writeInt32(static_cast<int>(list.size())) != 0) return false;
    for (const T& element : list)
        if (!writeField(out, element)) return false;
    return true;
}

inline bool writeBodyField(Serialization& out, DataBlock& block) {
    if (out.writeInt32(block.length) != 0) return false;
    const char* copy = out.getSerializeLastPointer() + 4;
    if (out.writeString(block.data, block.length) != 0) return false;
    if (block.data) block.data = copy;
    return true;
}

template <class T>
bool readBodyField(Serialization& in, T& field) {
    return readField(in, field);
}

// The count has no sign here, unlike in a record. Elements are appended to what the list
// holds; only the erasure-code layouts replace it.
template <class T>
bool readBodyField(Serialization& in, std::vector<T>& list) {
    uint32_t count = 0;
    if (in.readInteger(count) != 0) return false;
    if constexpr (std::is_same_v<T, ErasureMapping>) list.clear();
    for (uint32_t i = 0; i < count; ++i) {
        T element;
        if (!readField(in, element)) return false;
        list.push_back(std::move(element));
    }
    return true;
}

// The two lengths come from outside: the bytes are used by the first one, so it must not
// reach past the second. A block that fails is left as it was, for users of a broken response.
inline bool readBodyField(Serialization& in, DataBlock& block) {
    DataBlock read{block.data, 0};
    long available = 0;
    if (in.readInt32(&read.length) != 0 || in.readData(&read.data, available) != 0) return false;
    if (read.length < 0 || read.length > available) return false;
    block = read;
    return true;
}

// What a message does with the fields of its body.
struct BodySize {
    long operator()(const auto&... field) const { return (0L + ... + sizeOfBodyField(field)); }
};
struct BodyWriter {
    Serialization& out;
    bool operator()(auto&... field) const { return (writeBodyField(out, field) && ...); }
};
struct BodyReader {
    Serialization& in;
    bool operator()(auto&... field) const { return (readBodyField(in, field) && ...); }
};
struct BodyTexts {
    std::vector<TextValue>& texts;
    void operator()(const auto&... field) const { (texts.emplace_back(field), ...); }
};

}  // namespace Norvale::ZELK
