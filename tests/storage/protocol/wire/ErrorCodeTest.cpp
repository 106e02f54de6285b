#include "storage/protocol/wire/ErrorCode.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Norvale::ZELK;

TEST(ErrorCode, TextsOfKnownAndUnknownCodes) {
    EXPECT_STREQ(errorcode2msg(-10000), "ZELK is failed");
    EXPECT_STREQ(errorcode2msg(-80011), "file num limited");
    EXPECT_STREQ(errorcode2msg(-30015), errorcode2msg(-40023));
    for (int code : {0, 1, -80000, -60004}) EXPECT_STREQ(errorcode2msg(code), "") << code;
}

TEST(ErrorCode, LastErrorBelongsToItsThread) {
    CError::setLastError(-20006);
    int seen = -1;
    std::thread([&] { seen = CError::getLastError(); }).join();
    EXPECT_EQ(seen, 0);
    EXPECT_EQ(CError::getLastError(), -20006);
}
