#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>

// Fixed-width fields in the byte order of a format. Every reader takes the address of the
// field, which need not be aligned; every writer returns the address behind it.
namespace Norvale::Media {

static_assert(std::endian::native == std::endian::little);

template <class T>
T readLe(const uint8_t* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

template <class T>
uint8_t* writeLe(uint8_t* to, T value) {
    std::memcpy(to, &value, sizeof value);
    return to + sizeof value;
}

inline uint16_t readLe16(const uint8_t* from) {
    return readLe<uint16_t>(from);
}
inline uint32_t readLe32(const uint8_t* from) {
    return readLe<uint32_t>(from);
}
inline uint64_t readLe64(const uint8_t* from) {
    return readLe<uint64_t>(from);
}
inline uint32_t readLe24(const uint8_t* from) {
    return readLe16(from) | from[2] << 16;
}

inline uint16_t readBe16(const uint8_t* from) {
    return __builtin_bswap16(readLe16(from));
}
inline uint32_t readBe32(const uint8_t* from) {
    return __builtin_bswap32(readLe32(from));
}
inline uint64_t readBe64(const uint8_t* from) {
    return __builtin_bswap64(readLe64(from));
}
inline uint32_t readBe24(const uint8_t* from) {
    return readBe16(from) << 8 | from[2];
}

// Four letters as readBe32 reads them.
constexpr uint32_t fourcc(const char (&text)[5]) {
    uint32_t id = 0;
    for (int i = 0; i < 4; ++i) id = id << 8 | static_cast<uint8_t>(text[i]);
    return id;
}

// How many of the first bytes are 0: unused parts of recordings are, by the gigabyte.
inline size_t countZeros(std::span<const uint8_t> bytes) {
    size_t count = 0;
    while (count + 8 <= bytes.size() && readLe64(&bytes[count]) == 0) count += 8;
    while (count < bytes.size() && bytes[count] == 0) ++count;
    return count;
}

inline uint8_t* write8(uint8_t* to, uint8_t value) {
    return writeLe(to, value);
}
inline uint8_t* writeLe16(uint8_t* to, uint16_t value) {
    return writeLe(to, value);
}
inline uint8_t* writeLe32(uint8_t* to, uint32_t value) {
    return writeLe(to, value);
}
inline uint8_t* writeLe64(uint8_t* to, uint64_t value) {
    return writeLe(to, value);
}

inline uint8_t* writeBe16(uint8_t* to, uint16_t value) {
    return writeLe(to, __builtin_bswap16(value));
}
inline uint8_t* writeBe32(uint8_t* to, uint32_t value) {
    return writeLe(to, __builtin_bswap32(value));
}
inline uint8_t* writeBe64(uint8_t* to, uint64_t value) {
    return writeLe(to, __builtin_bswap64(value));
}
inline uint8_t* writeBe24(uint8_t* to, uint32_t value) {
    return write8(writeBe16(to, static_cast<uint16_t>(value >> 8)), static_cast<uint8_t>(value));
}
inline uint8_t* writeBeDouble(uint8_t* to, double value) {
    return writeBe64(to, std::bit_cast<uint64_t>(value));
}

inline uint8_t* writeBytes(uint8_t* to, const void* from, size_t size) {
    if (size) std::memcpy(to, from, size);
    return to + size;
}

}  // namespace Norvale::Media
