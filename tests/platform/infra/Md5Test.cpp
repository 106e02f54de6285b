#include "platform/infra/Md5.h"

#include <gtest/gtest.h>

#include <string>

namespace {

using Norvale::Utils::CMd5;

void add(CMd5& md5, std::string_view text) {
    md5.update(reinterpret_cast<const uint8_t*>(text.data()), text.size());
}

std::string hexOf(CMd5& md5) {
    char digits[34] = {};
    digits[32] = '!';
    md5.hex(digits);
    return digits;
}

TEST(Md5, GivesTheDigestsOfItsStandard) {
    struct {
        const char *text, *digest;
    } cases[] = {
        {"", "d41d8cd98f00b204e9800998ecf8427e!"},
        {"a", "0cc175b9c0f1b6a831c399e269772661!"},
        {"message digest", "f96b697d7cb7938d525a2f31aaf161d0!"},
        {"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789",
         "d174ab98d277d9f5a5611c2c9f419d9f!"},
        {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
         "57edf4a22be3c955ac49da2e2107b67a!"},
    };
    for (const auto& c : cases) {
        CMd5 md5;
        add(md5, c.text);
        EXPECT_EQ(hexOf(md5), c.digest);
    }
}

TEST(Md5, DoesNotDependOnThePieces) {
    std::string text(1000, 'x');
    for (size_t i = 0; i < text.size(); ++i) text[i] = static_cast<char>(i * 7);
    CMd5 whole;
    add(whole, text);
    const std::string digest = hexOf(whole);
    for (size_t piece : {1, 55, 56, 63, 64, 65, 129}) {
        CMd5 md5;
        for (size_t at = 0; at < text.size(); at += piece)
            add(md5, std::string_view(text).substr(at, piece));
        EXPECT_EQ(hexOf(md5), digest) << piece;
    }
}

TEST(Md5, StartsAnewAfterItsDigestWasTaken) {
    CMd5 md5;
    add(md5, "something");
    uint8_t digest[16];
    md5.final(digest);
    const std::string first = hexOf(md5);
    EXPECT_EQ(first, hexOf(md5));
    add(md5, "a");
    EXPECT_EQ(hexOf(md5), "0cc175b9c0f1b6a831c399e269772661!");
}

}  // namespace
