#include "platform/infra/CharsetConvert.h"

#include <cstdint>
#include <cstring>
#include <memory>
#include <new>
#include <vector>

#include "platform/infra/CodePage936.h"

namespace Norvale::Utils {
namespace {

// One row per length of a UTF-8 sequence.
struct Utf8Form {
    uint32_t leadMask, leadValue;
    int shift;
    uint32_t valueMask, smallest;
};
constexpr Utf8Form utf8_table[] = {{0x80, 0x00, 0, 0x7F, 0},
                                   {0xE0, 0xC0, 6, 0x7FF, 0x80},
                                   {0xF0, 0xE0, 12, 0xFFFF, 0x800},
                                   {0xF8, 0xF0, 18, 0x1FFFFF, 0x10000},
                                   {0xFC, 0xF8, 24, 0x3FFFFFF, 0x200000},
                                   {0xFE, 0xFC, 30, 0x7FFFFFFF, 0x4000000}};

constexpr unsigned short kEuro = 0x20AC;

// Windows-1252 from 0x80 to 0x9F; 0 where it is undefined. All other bytes are their own code.
constexpr unsigned short kCp1252[] = {
    0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0,      0x017D, 0,      0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178};

bool isContinuation(unsigned char byte) {
    return (byte & 0xC0) == 0x80;
}

std::unique_ptr<unsigned short[]> makeUnits(size_t count) {
    return std::unique_ptr<unsigned short[]>(new (std::nothrow) unsigned short[count]());
}

}  // namespace

int uni2char(unsigned short code, unsigned char* out, int room) {
    if (room < 1 || code == 0) return -1;
    if (code < 0x100) {
        *out = static_cast<unsigned char>(code);
        return 1;
    }
    uint16_t pair = codePage936Code(code);
    if (room < 2 || pair == 0) return -1;
    out[0] = static_cast<unsigned char>(pair >> 8);
    out[1] = static_cast<unsigned char>(pair);
    return 2;
}

int char2uni(const unsigned char* in, int room, unsigned short* out) {
    if (room < 1) return -1;
    bool isLead = in[0] > 0x80 && in[0] < 0xFF;
    if (room == 1 || !isLead || in[1] == 0) {
        *out = in[0] == 0x80 ? kEuro : in[0];
        return 1;
    }
    *out = codePage936Character(in[0], in[1]);
    return *out ? 2 : -1;
}

int utf8_mbtowc(unsigned short* out, const unsigned char* in, int room) {
    if (room < 1) return -1;
    uint32_t value = in[0];
    int count = 0;
    for (const Utf8Form& form : utf8_table) {
        ++count;
        if ((in[0] & form.leadMask) == form.leadValue) {
            value &= form.valueMask;
            if (value < form.smallest) return -1;
            *out = static_cast<unsigned short>(value);
            return count;
        }
        if (count >= room || !isContinuation(in[count])) return -1;
        value = value << 6 | (in[count] & 0x3F);
    }
    return -1;
}

int utf8_wctomb(unsigned char* out, unsigned short code, int room) {
    if (!out) return 0;
    int count = 0;
    for (const Utf8Form& form : utf8_table) {
        if (++count > room) return -1;
        if (code > form.valueMask) continue;
        int shift = form.shift;
        *out++ = static_cast<unsigned char>(form.leadValue | code >> shift);
        while (shift > 0) {
            shift -= 6;
            *out++ = static_cast<unsigned char>(0x80 | (code >> shift & 0x3F));
        }
        return count;
    }
    return -1;
}

int utf8_mbstowcs(unsigned short* out, const unsigned char* in, int room) {
    unsigned short* const begin = out;
    while (room > 0 && *in) {
        int length = utf8_mbtowc(out, in, room);
        if (length > 0)
            ++out;
        else
            length = 1;
        in += length;
        room -= length;
    }
    return static_cast<int>(out - begin);
}

int utf8_wcstombs(unsigned char* out, const unsigned short* in, int room) {
    unsigned char* const begin = out;
    for (; room > 0 && *in; ++in) {
        int length = utf8_wctomb(out, *in, room);
        if (length > 0) out += length;
        room -= length > 0 ? length : 1;
    }
    return static_cast<int>(out - begin);
}

unsigned short GetUnicodeFromUtf8(const char* text, int* length) {
    *length = 0;
    unsigned value = 0;
    int expected = 0;
    for (; *text; ++text) {
        unsigned char byte = static_cast<unsigned char>(*text);
        if (isContinuation(byte)) {
            if (expected == 0) break;
            value |= (byte & 0x3Fu) << 6 * --expected;
            if (expected == 0) return static_cast<unsigned short>(value);
        } else if (expected > 0 || byte >= 0xF0) {
            return static_cast<unsigned short>(value);
        } else if (byte < 0x80) {
            *length = 1;
            return byte;
        } else {
            *length = byte >= 0xE0 ? 3 : 2;
            expected = *length - 1;
            value = byte >= 0xE0 ? (byte & 0x0Fu) << 12 : (byte & 0x1Fu) << 6;
        }
    }
    return 0;
}

int UniTGb2312(const unsigned short* in, int count, char* out, int outSize) {
    if (!in || !out || outSize < 1) return 0;
    std::memset(out, 0, static_cast<size_t>(outSize));
    int consumed = 0, written = 0;
    for (; consumed < count && in[consumed]; ++consumed) {
        unsigned char bytes[2];
        int length = uni2char(in[consumed], bytes, 2);
        if (length < 0) continue;
        if (written + length + 1 > outSize) break;
        std::memcpy(out + written, bytes, static_cast<size_t>(length));
        written += length;
    }
    return consumed;
}

int Gb2312ToUni(const char* in, unsigned short* out, int count) {
    if (!in || !out || count < 1) return 0;
    std::memset(out, 0, static_cast<size_t>(count) * sizeof *out);
    auto* bytes = reinterpret_cast<const unsigned char*>(in);
    size_t left = std::strlen(in);
    int written = 0;
    while (written < count && left > 0) {
        int length = char2uni(bytes, left > 1 ? 2 : 1, &out[written]);
        // A pair without a character: its zero unit stays, and the text goes on behind it. What
        // cannot be a second byte is a character of its own.
        if (length < 0) length = bytes[1] < 0x40 ? 1 : 2;
        ++written;
        bytes += length;
        left -= static_cast<size_t>(length);
    }
    return written;
}

int utf8TGb2312(const char* in, char* out, int inRoom, int outSize) {
    if (!in || !out || !*in) return 0;
    auto units = makeUnits(std::strlen(in) + 1);
    if (!units) return 0;
    int count = utf8_mbstowcs(units.get(), reinterpret_cast<const unsigned char*>(in), inRoom);
    return UniTGb2312(units.get(), count, out, outSize);
}

int Gb2312TUtf8(const char* in, unsigned char* out, int outSize) {
    if (!in || !out || !*in || outSize < 1) return 0;
    size_t count = std::strlen(in) + 1;
    auto units = makeUnits(count);
    if (!units) return 0;
    std::memset(out, 0, static_cast<size_t>(outSize));
    Gb2312ToUni(in, units.get(), static_cast<int>(count));
    return utf8_wcstombs(out, units.get(), outSize);
}

int cp1252_to_utf8(unsigned char* out, int outSize, const unsigned char* in, int inLength) {
    if (!in || inLength < 1) return -1;
    std::vector<unsigned char> text;
    text.reserve(static_cast<size_t>(inLength) * 3);
    bool undefined = false;
    for (int i = 0; i < inLength; ++i) {
        bool special = in[i] >= 0x80 && in[i] < 0xA0;
        unsigned short code = special ? kCp1252[in[i] - 0x80] : in[i];
        undefined = undefined || (special && code == 0);
        unsigned char bytes[3];
        int length = utf8_wctomb(bytes, undefined ? 0 : code, sizeof bytes);
        text.insert(text.end(), bytes, bytes + length);
    }
    if (static_cast<size_t>(outSize < 0 ? 0 : outSize) < text.size())
        return static_cast<int>(text.size());
    std::memcpy(out, text.data(), text.size());
    return 0;
}

}  // namespace Norvale::Utils
