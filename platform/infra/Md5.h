#pragma once

#include <cstdint>
#include <memory>

// The routines of RFC 1321. A context starts with the state words of that text and all else 0.
struct MD5_CTX {
    uint32_t state[4];
    uint32_t count[2];  // bits, low word first
    uint8_t buffer[64];
};
void MD5Transform(uint32_t state[4], const uint8_t block[64]);
void MD5_Update(MD5_CTX* context, const uint8_t* input, uint32_t length);
void MD5_Final(uint8_t digest[16], MD5_CTX* context);

namespace Norvale::Utils {

// The MD5 digest of a text that may come in pieces.
class CMd5 {
  public:
    CMd5();
    ~CMd5();

    void init();

    // After final or hex this starts a new digest.
    void update(const uint8_t* data, unsigned long length);

    // Both may be called again and give the same digest.
    void final(uint8_t* digest);
    void hex(char* hash);  // writes 32 lower-case digits and no terminator

  private:
    struct Internal;

    void finish();

    std::unique_ptr<Internal> m_internal;
};

}  // namespace Norvale::Utils
