#include "platform/infra/Md5.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cstring>

#include "platform/infra/Assert.h"

namespace {

constexpr uint32_t kInitialState[4] = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};

constexpr uint8_t PADDING[64] = {0x80};

// The whole part of 2^32 * |sin(i + 1)|.
constexpr uint32_t kSines[64] = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391};

constexpr int kShifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

// Step i of the 64, with its word of the block and its constants known when compiled.
template <int i>
[[gnu::always_inline]] inline void step(uint32_t& a, uint32_t b, uint32_t c, uint32_t d,
                                        const uint32_t* words) {
    constexpr int kRound = i / 16;
    constexpr int kWord = (kRound == 0   ? i
                           : kRound == 1 ? 5 * i + 1
                           : kRound == 2 ? 3 * i + 5
                                         : 7 * i) %
                          16;
    a += words[kWord] + kSines[i];
    if constexpr (kRound == 0) a += d ^ (b & (c ^ d));
    // The two halves never share a bit: adding them apart shortens the chain through b.
    if constexpr (kRound == 1) a += ~d & c, a += d & b;
    if constexpr (kRound == 2) a += b ^ (c ^ d);
    if constexpr (kRound == 3) a += c ^ (b | ~d);
    a = std::rotl(a, kShifts[kRound][i % 4]) + b;
}

template <int... quads>
[[gnu::always_inline]] inline void allSteps(uint32_t (&s)[4], const uint32_t* words,
                                            std::integer_sequence<int, quads...>) {
    ((step<4 * quads>(s[0], s[1], s[2], s[3], words),
      step<4 * quads + 1>(s[3], s[0], s[1], s[2], words),
      step<4 * quads + 2>(s[2], s[3], s[0], s[1], words),
      step<4 * quads + 3>(s[1], s[2], s[3], s[0], words)),
     ...);
}

void transformBlocks(uint32_t state[4], const uint8_t* blocks, size_t count) {
    for (; count > 0; --count, blocks += 64) {
        uint32_t words[16], next[4];
        std::memcpy(words, blocks, sizeof words);
        std::memcpy(next, state, sizeof next);
        allSteps(next, words, std::make_integer_sequence<int, 16>());
        for (int i = 0; i < 4; ++i) state[i] += next[i];
    }
}

}  // namespace

void MD5Transform(uint32_t state[4], const uint8_t block[64]) {
    transformBlocks(state, block, 1);
}

void MD5_Update(MD5_CTX* context, const uint8_t* input, uint32_t length) {
    if (!input) return;
    size_t held = context->count[0] / 8 % 64;
    uint64_t bits = (uint64_t{context->count[1]} << 32 | context->count[0]) + uint64_t{length} * 8;
    context->count[0] = static_cast<uint32_t>(bits);
    context->count[1] = static_cast<uint32_t>(bits >> 32);

    size_t left = length;
    if (held > 0) {
        size_t taken = std::min(left, 64 - held);
        std::memcpy(context->buffer + held, input, taken);
        if (held + taken < 64) return;
        MD5Transform(context->state, context->buffer);
        input += taken;
        left -= taken;
    }
    transformBlocks(context->state, input, left / 64);
    std::memcpy(context->buffer, input + left / 64 * 64, left % 64);
}

void MD5_Final(uint8_t digest[16], MD5_CTX* context) {
    uint8_t bits[8];
    std::memcpy(bits, context->count, sizeof bits);
    uint32_t held = context->count[0] / 8 % 64;
    MD5_Update(context, PADDING, held < 56 ? 56 - held : 120 - held);
    MD5_Update(context, bits, sizeof bits);
    std::memcpy(digest, context->state, 16);
    *context = {};
}

namespace Norvale::Utils {

struct CMd5::Internal {
    MD5_CTX context;
    uint8_t digest[16];
    bool finished;
};

CMd5::CMd5() : m_internal(new Internal) {
    init();
}

CMd5::~CMd5() = default;

void CMd5::init() {
    *m_internal = {};
    std::copy(std::begin(kInitialState), std::end(kInitialState), m_internal->context.state);
}

void CMd5::update(const uint8_t* data, unsigned long length) {
    if (!data || length == 0) return;
    if (m_internal->finished) init();
    while (length > 0) {
        uint32_t piece = static_cast<uint32_t>(std::min<unsigned long>(length, UINT_MAX));
        MD5_Update(&m_internal->context, data, piece);
        data += piece;
        length -= piece;
    }
}

void CMd5::finish() {
    if (!m_internal->finished) MD5_Final(m_internal->digest, &m_internal->context);
    m_internal->finished = true;
}

void CMd5::final(uint8_t* digest) {
    INFRA_ASSERT(digest != NULL);
    finish();
    std::copy(std::begin(m_internal->digest), std::end(m_internal->digest), digest);
}

void CMd5::hex(char* hash) {
    INFRA_ASSERT(hash != NULL);
    finish();
    for (uint8_t byte : m_internal->digest) {
        *hash++ = "0123456789abcdef"[byte >> 4];
        *hash++ = "0123456789abcdef"[byte & 15];
    }
}

}  // namespace Norvale::Utils
