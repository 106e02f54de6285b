#include "storage/protocol/transport/PacketBase.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "tests/storage/protocol/transport/TestPacket.h"
#include "tests/support/Bytes.h"

using namespace Norvale::ZELK;

TEST(PacketBase, LastHandleDestroysThePacketOnce) {
    int destroyed = 0;
    {
        TSmartObjectPtr<CPacketBase> packet(new TestPacket(&destroyed));
        std::vector<std::thread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([packet] {
                for (int j = 0; j < 1000; ++j) {
                    TSmartObjectPtr<CPacketBase> copy = packet, other;
                    other = copy;
                    copy = nullptr;
                }
            });
        for (std::thread& thread : threads) thread.join();
        const auto& same = packet;
        packet = same;
        EXPECT_EQ(destroyed, 0);
    }
    EXPECT_EQ(destroyed, 1);
}

TEST(PacketBase, CastKeepsThePacketAlive) {
    struct Other : TestPacket {};
    int destroyed = 0;
    TSmartObjectPtr<CPacketBase> packet(new TestPacket(&destroyed));
    auto sameClass = dynamic_pointer_cast<TestPacket>(packet);
    EXPECT_FALSE(dynamic_pointer_cast<Other>(packet));
    packet = nullptr;
    EXPECT_TRUE(sameClass);
    EXPECT_EQ(destroyed, 0);
    sameClass = nullptr;
    EXPECT_EQ(destroyed, 1);
}

TEST(PacketBase, HeaderIsReplacedWhenItHasTheMagic) {
    TestPacket packet;
    std::string header = bytes("01 20 0E52 07000000 03000080 'NVCS'");
    EXPECT_EQ(packet.set_proto_header(header.data(), 15), 0);
    EXPECT_EQ(packet.set_proto_header(bytes("01 20 0E52 07000000 03000080 'NVCX'").data(), 16), 0);
    EXPECT_EQ(packet.getSequence(), 0u);
    EXPECT_EQ(packet.set_proto_header(header.data(), 16), 1);
    EXPECT_EQ(packet.getPktType(), kResponse);
    EXPECT_EQ(packet.getPktCmd(), 21006);
    EXPECT_EQ(packet.getSequence(), 7u);
}

TEST(PacketBase, PrivateDataIsHandedOutOnce) {
    TestPacket packet;
    int context = 0;
    void* data = nullptr;
    packet.setPriData(&context);
    EXPECT_EQ(packet.peekPriData(), &context);
    packet.getPriData(&data);
    EXPECT_EQ(data, &context);
    packet.getPriData(&data);
    EXPECT_EQ(data, nullptr);
}
