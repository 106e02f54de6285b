#include "storage/protocol/wire/Serialization.h"

#include <gtest/gtest.h>

#include "tests/support/Bytes.h"

using namespace Norvale::ZELK;

namespace {

std::string written(const Serialization& out) {
    int len = 0;
    const char* data = out.getSerialize(len);
    return data ? std::string(data, static_cast<size_t>(len)) : std::string();
}

}  // namespace

TEST(Serialization, WritesLittleEndianAndCountedText) {
    Serialization out;
    ASSERT_EQ(out.setSerialize(64), 0);
    out.writeInt8(-1);
    out.writeInt16(-32768);
    out.writeInt32(-2);
    out.writeInt64(0x0102030405060708);
    out.writeString("ab");
    out.writeString("");
    out.writeString("ab", 0);     // a block without bytes
    out.writeString(nullptr, 0);  // no block
    EXPECT_EQ(written(out), bytes("FF 0080 FEFFFFFF 0807060504030201"
                                  "03000000 'ab' 00 00000000 01000000 00 00000000"));

    std::string text(1, 'x');
    signed char i8 = 0;
    short i16 = 0;
    int i32 = 0;
    long i64 = 0, len = -1;
    const char *block = nullptr, *absent = nullptr;
    std::string data = written(out);
    Serialization in;
    in.setDeserialize(data.data(), static_cast<long>(data.size()));
    EXPECT_EQ(in.readInt8(&i8) | in.readInt16(&i16) | in.readInt32(&i32) | in.readInt64(&i64), 0);
    EXPECT_TRUE(i8 == -1 && i16 == -32768 && i32 == -2 && i64 == 0x0102030405060708);
    EXPECT_EQ(in.readString(text), 0);
    EXPECT_EQ(text, "ab");
    EXPECT_EQ(in.readString(text), 0);
    EXPECT_EQ(text, "");
    EXPECT_EQ(in.readData(&block, len), 0);
    EXPECT_TRUE(block && len == 0);
    EXPECT_EQ(in.readData(&absent, len), 0);
    EXPECT_TRUE(!absent && len == 0);
    EXPECT_TRUE(in.isDeserializeComplete());
    EXPECT_EQ(in.readInt8(&i8), -1);
}

TEST(Serialization, AWriteThatDoesNotFitWritesNothing) {
    Serialization out;
    EXPECT_EQ(out.writeInt8(1), -1);  // no buffer yet
    ASSERT_EQ(out.setSerialize(6), 0);
    out.writeInt8(7);
    EXPECT_EQ(out.writeString("ab"), -1);
    EXPECT_EQ(out.writeInt64(1), -1);
    EXPECT_EQ(out.writeString("ab", -1), -1);
    EXPECT_EQ(out.setSerialize(-1), -1);
    EXPECT_EQ(written(out), bytes("07"));
    EXPECT_EQ(out.writeString(""), 0);

    const char* buffer = out.getSerializeLastPointer() - 5;
    EXPECT_EQ(out.setSerialize(5), 0);  // smaller: the buffer stays
    EXPECT_EQ(out.getSerializeLastPointer(), buffer);
}

TEST(Serialization, TextsThatRunPastTheInputFail) {
    std::string text = "old";
    Serialization in;
    for (const char* input : {"03000000 'ab'", "FFFFFF7F 00", "030000"}) {
        std::string data = bytes(input);
        in.setDeserialize(data.data(), static_cast<long>(data.size()));
        EXPECT_EQ(in.readString(text), -1) << input;
        EXPECT_EQ(text, "old");
    }
    std::string negative = bytes("FEFFFFFF");
    in.setDeserialize(negative.data(), 4);
    EXPECT_EQ(in.readString(text), 0);
    EXPECT_EQ(text, "");
    EXPECT_FALSE(in.skip(1));
    EXPECT_TRUE(in.skip(0));
}

TEST(Serialization, TextIntoAnArray) {
    struct Case {
        const char* input;
        int result;
        long outLen;
        const char* array;  // its four bytes
        long consumed;
    } cases[] = {
        {"00000000", 0, 0, "00 'xxx'", 4},
        {"03000000 'ab' 00", 0, 2, "'ab' 00 'x'", 7},
        {"05000000 'abcd' 00", 0, 4, "'abcd'", 9},      // fills the array, no terminator
        {"06000000 'abcde' 00", -1, 6, "00 'xxx'", 0},  // too long
        {"05000000 'abc'", -1, 5, "00 'xxx'", 0},       // cut short
    };
    for (const Case& c : cases) {
        std::string data = bytes(c.input), array = "xxxx";
        Serialization in;
        in.setDeserialize(data.data(), static_cast<long>(data.size()));
        long outLen = -1;
        EXPECT_EQ(in.readString(array.data(), 4, outLen), c.result) << c.input;
        EXPECT_EQ(outLen, c.outLen) << c.input;
        EXPECT_EQ(array, bytes(c.array)) << c.input;
        EXPECT_EQ(in.getDeserializeLastPointer() - data.data(), c.consumed) << c.input;
    }
}
