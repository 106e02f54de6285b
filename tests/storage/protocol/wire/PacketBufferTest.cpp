#include "storage/protocol/wire/PacketBuffer.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Norvale::ZELK;

TEST(PacketBuffer, LargeOnesAreUsedAgain) {
    PacketBuffer buffer = newPacketBuffer(100000);
    const char* memory = buffer.get();
    buffer.reset();
    buffer = newPacketBuffer(90000);
    EXPECT_EQ(buffer.get(), memory);
    EXPECT_EQ(buffer.get_deleter().size, 100000u);
    buffer.reset();
    for (size_t size : {100001, 40000}) EXPECT_NE(newPacketBuffer(size).get(), memory) << size;

    // More than may be idle push it out, however they come back.
    std::vector<PacketBuffer> many;
    for (int i = 0; i < 10; ++i) many.push_back(newPacketBuffer(4 << 20));
    many.clear();
    EXPECT_EQ(newPacketBuffer(90000).get_deleter().size, 90000u);
}
