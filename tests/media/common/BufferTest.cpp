#include "media/common/Buffer.h"

#include <gtest/gtest.h>

#include <numeric>

#include "media/common/LinkedBuffer.h"

namespace {

using namespace Norvale::Media;
using Buffer = DynamicBuffer<BufferErrors{6, 12, 13}>;

std::vector<uint8_t> counting(size_t size) {
    std::vector<uint8_t> bytes(size);
    std::iota(bytes.begin(), bytes.end(), uint8_t{1});
    return bytes;
}

TEST(Buffer, GrowsInItsSteps) {
    Buffer buffer;
    for (int capacity : {16384, 32768, 65536, 131072, 262144, 327680, 393216}) {
        EXPECT_EQ(buffer.ReAlloc(), 0);
        EXPECT_EQ(buffer.capacity(), capacity);
    }
    Buffer atOnce;
    auto bytes = counting(300000);
    EXPECT_EQ(atOnce.AppendBuffer(bytes.data(), 16385), 0);
    EXPECT_EQ(atOnce.capacity(), 32768);
    EXPECT_EQ(atOnce.AppendBuffer(bytes.data() + 16385, 300000 - 16385), 0);
    EXPECT_EQ(atOnce.capacity(), 327680);
    EXPECT_TRUE(std::equal(bytes.begin(), bytes.end(), atOnce.data()));
}

TEST(Buffer, KeepsReplacedStorageForOneGrowth) {
    Buffer buffer;
    auto bytes = counting(16384);
    buffer.AppendBuffer(bytes.data(), 16384, true);
    const uint8_t* before = buffer.data();
    // The appended bytes lie in the storage that this very call replaces.
    EXPECT_EQ(buffer.AppendBuffer(before + 100, 16000, true), 0);
    ASSERT_NE(buffer.data(), before);
    EXPECT_TRUE(std::equal(bytes.begin(), bytes.end(), before));
    EXPECT_TRUE(std::equal(before + 100, before + 16100, buffer.data() + 16384));
    // The same for what the growth before this one replaced.
    EXPECT_EQ(buffer.AppendBuffer(before, 16384), 0);
    EXPECT_TRUE(std::equal(bytes.begin(), bytes.end(), buffer.data() + 32384));
}

TEST(Buffer, AnswersWithTheLibrarysCodes) {
    Buffer buffer;
    EXPECT_EQ(buffer.AppendBuffer(nullptr, 1), 6);
    EXPECT_EQ(buffer.AppendBuffer("x", 0), 0);
    EXPECT_EQ(buffer.capacity(), 0);
    EXPECT_EQ(buffer.Init(4), 0);
    volatile int tooMuch = 5;  // hides the number from the compiler's own checks
    EXPECT_EQ(buffer.StaticAppendBuffer("12345", tooMuch), 12);
    EXPECT_EQ(buffer.StaticAppendBuffer("1234", 4), 0);
    buffer.Clear();
    EXPECT_EQ(buffer.size(), 0);
    EXPECT_EQ(buffer.capacity(), 4);
    tooMuch = INT32_MAX - 1000;
    EXPECT_EQ(buffer.AppendBuffer("x", tooMuch), 13);
}

TEST(LinkedBuffer, OwnsItsCopies) {
    LinkedBuffer copies;
    std::string text = "frame";
    const uint8_t* copy = copies.InsertBuffer(text.data(), 5);
    for (int i = 0; i < 100; ++i) copies.InsertBuffer(text.data(), 5);
    text = "other";
    EXPECT_EQ(std::string(copy, copy + 5), "frame");
    EXPECT_EQ(copies.InsertBuffer(text.data(), 0), nullptr);
    EXPECT_EQ(copies.InsertBuffer(nullptr, 3), nullptr);
}

}  // namespace
