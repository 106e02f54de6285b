#include "cfgclient/backend/os/AxString.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

TEST(AxString, CopiesPartsOfATextWithinTheBuffer) {
    using Copy = std::function<int(char*, int)>;
    struct {
        const char* what;
        Copy copy;
        int result;
        const char* out;  // of a buffer of 8 bytes
    } cases[] = {
        {"separator before line end",
         [](char* o, int s) { return AX_CopyToSeparator("ab;c\r\nd", ';', o, s); }, 0, "ab"},
        {"line end before separator",
         [](char* o, int s) { return AX_CopyToSeparator("ab\r\nc;d", ';', o, s); }, 0, "ab"},
        {"neither", [](char* o, int s) { return AX_CopyToSeparator("abc", ';', o, s); }, 0, "abc"},
        {"third field", [](char* o, int s) { return AX_GetField("a;b;c;d", ';', 3, o, s); }, 0,
         "c"},
        {"no such field", [](char* o, int s) { return AX_GetField("a;b", ';', 4, o, s); }, -1, ""},
        {"too long", [](char* o, int s) { return AX_CopyAfterChar("k=0123456789", '=', o, s); }, 0,
         "0123456"},
        {"before", [](char* o, int s) { return AX_CopyBeforeChar("k=v", '=', o, s); }, 0, "k"},
        {"before, absent", [](char* o, int s) { return AX_CopyBeforeChar("kv", '=', o, s); }, 0,
         ""},
        {"block", [](char* o, int s) { return AX_CopyHeaderBlock("a\r\n\r\nb", o, s); }, 0,
         "a\r\n\r\n"},
        {"block at the start", [](char* o, int s) { return AX_CopyHeaderBlock("\r\n\r\nb", o, s); },
         -1, ""},
        {"count", [](char* o, int s) { return AX_StrCopyN(o, s, "abcdef", 3); }, 3, "abc"},
        {"no source", [](char* o, int s) { return AX_StrCopy(o, nullptr, s); }, 0, ""},
        {"cut format", [](char* o, int) { return AX_Snprintf(o, 5, "%s", "11-character"); }, 4,
         "11-c"},
    };
    for (const auto& c : cases) {
        char out[8] = "#######";
        EXPECT_EQ(c.copy(out, sizeof out), c.result) << c.what;
        EXPECT_STREQ(out, c.out) << c.what;
    }
}

TEST(AxString, FindsOccurrences) {
    EXPECT_EQ(AX_IndexOfNthChar(2, "a.b.c", '.'), 3);
    EXPECT_EQ(AX_IndexOfNthChar(3, "a.b.c", '.'), -1);
    EXPECT_EQ(AX_IndexOfNthString(2, "xabxab", "ab"), 4);
    EXPECT_EQ(AX_IndexOfNthString(3, "xabxab", "ab"), -1);
    EXPECT_EQ(AX_IndexOfNthString(1, "a", "ab"), -3);
}

TEST(AxString, ChangesTextsInPlace) {
    char padded[] = " \t two words\r\n";
    EXPECT_STREQ(AX_Trim(padded), "two words");
    char blank[] = " \n";
    EXPECT_STREQ(AX_Trim(blank), "");

    char buffer[6] = "abc";
    EXPECT_EQ(AX_StrCat(buffer, "def", sizeof buffer), 2);
    EXPECT_STREQ(buffer, "abcde");
    char full[] = {'a', 'b', 'c'};
    EXPECT_EQ(AX_StrCat(full, "d", sizeof full), 0);
    EXPECT_STREQ(full, "ab");
}

}  // namespace
