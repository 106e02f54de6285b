#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

#include "storage/protocol/wire/PacketBuffer.h"

namespace Norvale::ZELK {

// Byte-level writer and reader of the storage protocol. Integers travel little-endian,
// strings and data blocks behind a 32-bit count that includes one terminating zero byte.
// The write buffer is owned; the read buffer is the caller's and must outlive the reading.
// Unless told otherwise an operation returns 0, or -1 when the bytes don't suffice.
class Serialization {
  public:
    Serialization() = default;
    Serialization(const Serialization&) = delete;
    Serialization& operator=(const Serialization&) = delete;

    void setDeserialize(const char* buf, long len);
    bool isDeserializeComplete() const { return m_readPosition == m_readLength; }
    const char* getDeserializeLastPointer() const { return m_readBuffer + m_readPosition; }
    bool skip(int n);

    int readInt8(signed char* out) { return readInteger(*out); }
    int readInt16(short* out) { return readInteger(*out); }
    int readInt32(int* out) { return readInteger(*out); }
    int readInt64(long* out) { return readInteger(*out); }
    int readBytes(void* out, long n);
    int readString(std::string& out);

    // Points into the read buffer; an empty block leaves *data as it was.
    int readData(const char** data, long& len);

    // Copies the text into an array, with its terminator when there is room for it. On
    // failure outLen is the size that the caller would need, terminator included.
    int readString(char* buf, long bufSize, long& outLen);

    // Prepares for a packet of `size` bytes; a buffer that is large enough is kept as it is.
    int setSerialize(long size);
    void reset() { m_writePosition = 0; }
    char* getSerialize(int& len) const;
    char* getSerializeLastPointer() const { return m_writeBuffer.get() + m_writePosition; }

    int writeInt8(signed char v) { return writeInteger(v); }
    int writeInt16(short v) { return writeInteger(v); }
    int writeInt32(int v) { return writeInteger(v); }
    int writeInt64(long v) { return writeInteger(v); }
    int writeBytes(const void* data, long n);
    int writeString(const std::string& s);

    // A data block; null is written as an absent one, which differs from an empty one.
    int writeString(const char* data, int len);

    template <class T>
    int readInteger(T& out);
    template <class T>
    int writeInteger(T value);

    // A list of records behind its 32-bit count. Read records are appended to `v`; those
    // before the first faulty one stay there.
    template <class T>
    int readVector(std::vector<T>& v);
    template <class T>
    int writeVector(const std::vector<T>& v);

  private:
    bool canRead(long n) const { return m_readBuffer && m_readLength - m_readPosition >= n; }
    bool canWrite(long n) const { return m_writeBuffer && m_writeCapacity - m_writePosition >= n; }

    const char* m_readBuffer = nullptr;
    long m_readLength = 0;
    long m_readPosition = 0;
    PacketBuffer m_writeBuffer;
    long m_writeCapacity = 0;
    long m_writePosition = 0;
};

inline unsigned sizeOfString(const std::string& s) {
    return s.empty() ? 4 : static_cast<unsigned>(s.size()) + 5;
}

template <class T>
unsigned sizeOfVector(const std::vector<T>& v) {
    unsigned size = 4;
    for (const T& element : v) size += element.length();
    return size;
}

template <class T>
int Serialization::readInteger(T& out) {
    if (!canRead(sizeof(T))) return -1;
    const char* bytes = m_readBuffer + m_readPosition;
    std::make_unsigned_t<T> value = 0;
    for (size_t i = 0; i < sizeof(T); ++i)
        value |= static_cast<decltype(value)>(static_cast<unsigned char>(bytes[i])) << 8 * i;
    out = static_cast<T>(value);
    m_readPosition += sizeof(T);
    return 0;
}

template <class T>
int Serialization::writeInteger(T value) {
    if (!canWrite(sizeof(T))) return -1;
    char* bytes = m_writeBuffer.get() + m_writePosition;
    for (size_t i = 0; i < sizeof(T); ++i)
        bytes[i] = static_cast<char>(static_cast<std::make_unsigned_t<T>>(value) >> 8 * i);
    m_writePosition += sizeof(T);
    return 0;
}

template <class T>
int Serialization::readVector(std::vector<T>& v) {
    int count = 0;
    if (readInt32(&count) != 0) return -1;
    for (int i = 0; i < count; ++i) {
        T element;
        if (!element.Deserialize(*this)) return -1;
        v.push_back(std::move(element));
    }
    return 0;
}

template <class T>
int Serialization::writeVector(const std::vector<T>& v) {
    if (writeInt32(static_cast<int>(v.size())) != 0) return -1;
    for (const T& element : v)
        if (!element.Serialize(*this)) return -1;
    return 0;
}

}  // namespace Norvale::ZELK
