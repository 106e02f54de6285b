#include "media/common/Annexb.h"

#ifdef __SSE2__
#include <emmintrin.h>
#endif

#include "media/common/Bytes.h"

namespace Norvale::Media {

namespace {

// The position of the first 00 00 at or behind `from` whose next byte, masked, is `last`; else
// data.size().
template <uint8_t last, uint8_t mask = 0xFF>
size_t findPattern(std::span<const uint8_t> data, size_t from) {
    const uint8_t* bytes = data.data();
    const size_t size = data.size();
    size_t i = from;
#ifdef __SSE2__
    const __m128i zero = _mm_setzero_si128(), third = _mm_set1_epi8(last);
    const __m128i masks = _mm_set1_epi8(static_cast<char>(mask));
    auto load = [&](size_t at) {
        return _mm_loadu_si128(reinterpret_cast<const __m128i*>(bytes + at));
    };
    for (; i + 18 <= size; i += 16) {
        __m128i zeros = _mm_cmpeq_epi8(_mm_or_si128(load(i), load(i + 1)), zero);
        __m128i matches =
            _mm_and_si128(zeros, _mm_cmpeq_epi8(_mm_and_si128(load(i + 2), masks), third));
        if (int found = _mm_movemask_epi8(matches))
            return i + static_cast<size_t>(__builtin_ctz(static_cast<unsigned>(found)));
    }
#endif
    for (; i + 3 <= size; ++i)
        if (bytes[i] == 0 && bytes[i + 1] == 0 && (bytes[i + 2] & mask) == last) return i;
    return size;
}

}  // namespace

size_t findStartCode(std::span<const uint8_t> data, size_t from) {
    return findPattern<1>(data, from);
}

size_t findZeroPair(std::span<const uint8_t> data, size_t from) {
    return findPattern<0, 0xFC>(data, from);
}

NalUnits::Iterator::Iterator(std::span<const uint8_t> stream) : m_stream(stream) {
    findNext(0);
    ++*this;
}

void NalUnits::Iterator::findNext(size_t from) {
    size_t code = findStartCode(m_stream, from);
    m_nextPrefix = 0;
    m_next = m_stream.size();
    if (code > from && code < m_stream.size() && m_stream[code - 1] == 0) {
        m_next = code - 1;
        m_nextPrefix = 4;
    } else if (code + 3 < m_stream.size()) {
        m_next = code;
        m_nextPrefix = 3;
    }
}

NalUnits::Iterator& NalUnits::Iterator::operator++() {
    m_unit = {m_next, m_nextPrefix, {}};
    if (m_unit.prefix == 0) return *this;
    size_t begin = m_unit.offset + m_unit.prefix;
    findNext(begin);
    m_unit.bytes = m_stream.subspan(begin, m_next - begin);
    return *this;
}

std::span<const uint8_t> findH264Unit(std::span<const uint8_t> stream, int type) {
    for (const NalUnit& unit : NalUnits(stream))
        if (!unit.bytes.empty() && unit.h264Type() == type) return unit.bytes;
    return {};
}

size_t toLengthPrefixed(std::span<const uint8_t> stream, std::span<uint8_t> out) {
    size_t written = 0;
    for (const NalUnit& unit : NalUnits(stream)) {
        if (unit.bytes.empty()) continue;
        if (unit.bytes.size() + 4 > out.size() - written) break;
        uint8_t* to = writeBe32(&out[written], static_cast<uint32_t>(unit.bytes.size()));
        writeBytes(to, unit.bytes.data(), unit.bytes.size());
        written += 4 + unit.bytes.size();
    }
    return written;
}

size_t toStartCodes(std::span<uint8_t> units) {
    size_t done = 0;
    while (units.size() - done >= 4) {
        uint32_t length = readBe32(&units[done]);
        if (length == 0 || length > units.size() - done - 4) break;
        writeBe32(&units[done], 1);
        done += 4 + size_t{length};
    }
    return done;
}

void unescapePayload(std::span<const uint8_t> payload, std::vector<uint8_t>& rbsp) {
    rbsp.clear();
    rbsp.reserve(payload.size());
    for (size_t begin = 0; begin < payload.size();) {
        size_t escape = findPattern<3>(payload, begin);
        size_t end = escape == payload.size() ? escape : escape + 2;
        rbsp.insert(rbsp.end(), payload.begin() + begin, payload.begin() + end);
        begin = end + 1;
    }
}

}  // namespace Norvale::Media
