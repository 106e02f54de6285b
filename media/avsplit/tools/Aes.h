#pragma once

#include <array>
#include <cstdint>
#include <memory>

namespace Norvale::Avsplit {

class IEncrypt {
  public:
    virtual ~IEncrypt() = default;
    virtual bool HaveKey() const = 0;
    virtual bool SetKey(const unsigned char* key, unsigned length) = 0;
    // outLength is the room at `out` before and the bytes written after; `in` may be `out`.
    virtual bool Encrypt(const unsigned char* in, unsigned length, unsigned char* out,
                         unsigned& outLength) const = 0;
    virtual bool Decrypt(const unsigned char* in, unsigned length, unsigned char* out,
                         unsigned& outLength) const = 0;
};

// AES (FIPS-197), each whole 16-byte block for itself; what is left behind the last one is neither
// read nor written. Threads may share an object as long as none of them sets the key.
class CSPAes : public IEncrypt {
  public:
    bool HaveKey() const override { return m_ctx != nullptr; }
    // 16, 24 or 32 bytes. Another length is refused and leaves no key. Setting the same key again
    // costs nothing.
    bool SetKey(const unsigned char* key, unsigned length) override;
    bool Encrypt(const unsigned char* in, unsigned length, unsigned char* out,
                 unsigned& outLength) const override;
    bool Decrypt(const unsigned char* in, unsigned length, unsigned char* out,
                 unsigned& outLength) const override;

    static bool s_useInstructions;  // of the processor, where it has them

  private:
    using Block = std::array<uint32_t, 4>;
    struct Context {
        std::array<uint8_t, 32> key{};
        unsigned keyLength = 0;
        int rounds = 0;
        alignas(16) std::array<Block, 15> encryptKeys{};
        alignas(16) std::array<Block, 15> decryptKeys{};  // in the order of their use
    };
    std::unique_ptr<Context> m_ctx;
};

}  // namespace Norvale::Avsplit
