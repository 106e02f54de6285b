#include <gtest/gtest.h>

#include "storage/base/net/NetThread.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::NetFramework;

TEST(Pools, AtMost63PrivateOnes) {
    LogCapture log;
    for (int i = 1; i < 64; ++i) ASSERT_EQ(CNetThread::CreatePrivatePool(1, false), i);
    EXPECT_EQ(CNetThread::CreatePrivatePool(1, false), -1);
    EXPECT_TRUE(log.has("No more private pool can be created!\n"));
    for (int i = 1; i < 64; ++i) EXPECT_EQ(CNetThread::DestroyPrivatePool(i), 0);
}
