#include "media/avsplit/tools/Aes.h"

#include <algorithm>
#include <bit>
#include <cstring>

#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace Norvale::Avsplit {
namespace {

constexpr unsigned kBlock = 16;

constexpr uint8_t twice(uint8_t x) {
    return static_cast<uint8_t>(x << 1 ^ (x & 0x80 ? 0x1B : 0));
}

// In the field of 256 elements.
constexpr uint8_t times(uint8_t a, uint8_t b) {
    uint8_t product = 0;
    for (; b; b >>= 1, a = twice(a))
        if (b & 1) product ^= a;
    return product;
}

// A direction of the cipher: the substitution of a byte, and the column that this byte alone
// becomes when columns are mixed (row 0 in the low byte).
struct Tables {
    std::array<uint8_t, 256> substitute{};
    std::array<uint32_t, 256> mix{};
    unsigned shift;  // by how many columns row 1 is shifted
};

struct Cipher {
    Tables forward{.shift = 1}, backward{.shift = 3};
};

constexpr uint32_t column(uint8_t x, uint8_t a, uint8_t b, uint8_t c, uint8_t d) {
    return times(x, a) | times(x, b) << 8 | times(x, c) << 16 |
           static_cast<uint32_t>(times(x, d)) << 24;
}

constexpr Cipher makeCipher() {
    Cipher cipher;
    uint8_t x = 1, inverse = 1;  // walk through all non-zero elements and their inverses
    do {
        x ^= twice(x);                   // times 3
        inverse = times(inverse, 0xF6);  // by 3
        uint8_t s = static_cast<uint8_t>(inverse ^ std::rotl(inverse, 1) ^ std::rotl(inverse, 2) ^
                                         std::rotl(inverse, 3) ^ std::rotl(inverse, 4) ^ 0x63);
        cipher.forward.substitute[x] = s;
    } while (x != 1);
    cipher.forward.substitute[0] = 0x63;
    for (unsigned i = 0; i < 256; ++i)
        cipher.backward.substitute[cipher.forward.substitute[i]] = static_cast<uint8_t>(i);
    for (unsigned i = 0; i < 256; ++i) {
        cipher.forward.mix[i] = column(cipher.forward.substitute[i], 2, 1, 1, 3);
        cipher.backward.mix[i] = column(cipher.backward.substitute[i], 14, 9, 13, 11);
    }
    return cipher;
}

constexpr Cipher kCipher = makeCipher();

uint8_t byteOf(uint32_t word, unsigned index) {
    return static_cast<uint8_t>(word >> 8 * index);
}

uint32_t substituteWord(uint32_t word) {
    uint32_t result = 0;
    for (unsigned i = 0; i < 4; ++i)
        result |= uint32_t{kCipher.forward.substitute[byteOf(word, i)]} << 8 * i;
    return result;
}

template <class Keys>
void cryptWithTables(const Tables& tables, const Keys& keys, int rounds, const unsigned char* in,
                     unsigned length, unsigned char* out) {
    for (unsigned at = 0; at < length; at += kBlock) {
        std::array<uint32_t, 4> state, next;
        std::memcpy(state.data(), in + at, kBlock);
        for (unsigned c = 0; c < 4; ++c) state[c] ^= keys[0][c];
        auto shifted = [&](unsigned c, unsigned row) {
            return byteOf(state[(c + row * tables.shift) % 4], row);
        };
        for (int round = 1; round < rounds; ++round) {
            for (unsigned c = 0; c < 4; ++c) {
                next[c] = keys[static_cast<size_t>(round)][c];
                for (unsigned row = 0; row < 4; ++row)
                    next[c] ^= std::rotl(tables.mix[shifted(c, row)], static_cast<int>(8 * row));
            }
            state = next;
        }
        for (unsigned c = 0; c < 4; ++c) {
            next[c] = keys[static_cast<size_t>(rounds)][c];
            for (unsigned row = 0; row < 4; ++row)
                next[c] ^= uint32_t{tables.substitute[shifted(c, row)]} << 8 * row;
        }
        std::memcpy(out + at, next.data(), kBlock);
    }
}

#ifdef __x86_64__
template <bool kEncrypt, class Keys>
__attribute__((target("aes"))) void cryptWithInstructions(const Keys& keys, int rounds,
                                                          const unsigned char* in, unsigned length,
                                                          unsigned char* out) {
    __m128i key[15];
    std::memcpy(key, keys.data(), sizeof key);
    for (unsigned at = 0; at < length; at += kBlock) {
        __m128i state = _mm_loadu_si128(reinterpret_cast<const __m128i*>(in + at)) ^ key[0];
        for (int round = 1; round < rounds; ++round)
            state = kEncrypt ? _mm_aesenc_si128(state, key[round])
                             : _mm_aesdec_si128(state, key[round]);
        state = kEncrypt ? _mm_aesenclast_si128(state, key[rounds])
                         : _mm_aesdeclast_si128(state, key[rounds]);
        _mm_storeu_si128(reinterpret_cast<__m128i*>(out + at), state);
    }
}
#endif

template <bool kEncrypt, class Keys>
void crypt(const Keys& keys, int rounds, const unsigned char* in, unsigned length,
           unsigned char* out) {
#ifdef __x86_64__
    if (CSPAes::s_useInstructions)
        return cryptWithInstructions<kEncrypt>(keys, rounds, in, length, out);
#endif
    cryptWithTables(kEncrypt ? kCipher.forward : kCipher.backward, keys, rounds, in, length, out);
}

}  // namespace

bool CSPAes::s_useInstructions = [] {
#ifdef __x86_64__
    __builtin_cpu_init();
    return __builtin_cpu_supports("aes") != 0;
#else
    return false;
#endif
}();

bool CSPAes::SetKey(const unsigned char* key, unsigned length) {
    if (!key || (length != 16 && length != 24 && length != 32)) {
        m_ctx.reset();
        return false;
    }
    if (m_ctx && m_ctx->keyLength == length && std::equal(key, key + length, m_ctx->key.begin()))
        return true;

    auto context = std::make_unique<Context>();
    std::copy_n(key, length, context->key.begin());
    context->keyLength = length;
    const unsigned keyWords = length / 4;
    const unsigned rounds = keyWords + 6;
    context->rounds = static_cast<int>(rounds);

    std::array<uint32_t, 60> words;
    std::memcpy(words.data(), key, length);
    uint8_t roundConstant = 1;
    for (unsigned i = keyWords; i < 4 * (rounds + 1); ++i) {
        uint32_t word = words[i - 1];
        if (i % keyWords == 0) {
            word = substituteWord(std::rotr(word, 8)) ^ roundConstant;
            roundConstant = twice(roundConstant);
        } else if (keyWords > 6 && i % keyWords == 4) {
            word = substituteWord(word);
        }
        words[i] = words[i - keyWords] ^ word;
    }
    for (unsigned i = 0; i < 4 * (rounds + 1); ++i) {
        unsigned round = i / 4, c = i % 4;
        context->encryptKeys[round][c] = words[i];
        uint32_t mixed = words[i];
        if (round != 0 && round != rounds) {  // the inner rounds mix columns before the key
            mixed = 0;
            for (unsigned row = 0; row < 4; ++row)
                mixed ^= std::rotl(
                    kCipher.backward.mix[kCipher.forward.substitute[byteOf(words[i], row)]],
                    static_cast<int>(8 * row));
        }
        context->decryptKeys[rounds - round][c] = mixed;
    }
    m_ctx = std::move(context);
    return true;
}

bool CSPAes::Encrypt(const unsigned char* in, unsigned length, unsigned char* out,
                     unsigned& outLength) const {
    if (length < kBlock) return false;
    length -= length % kBlock;
    if (!m_ctx || !in || !out || outLength < length) return false;
    crypt<true>(m_ctx->encryptKeys, m_ctx->rounds, in, length, out);
    outLength = length;
    return true;
}

bool CSPAes::Decrypt(const unsigned char* in, unsigned length, unsigned char* out,
                     unsigned& outLength) const {
    length -= length % kBlock;
    if (!m_ctx || !in || !out || outLength < length) return false;
    crypt<false>(m_ctx->decryptKeys, m_ctx->rounds, in, length, out);
    outLength = length;
    return true;
}

}  // namespace Norvale::Avsplit
