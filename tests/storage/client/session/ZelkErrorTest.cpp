#include "storage/client/session/ZelkError.h"

#include <gtest/gtest.h>

#include <thread>

#include "storage/base/infra/LastError.h"

using namespace Norvale::ZELK;

TEST(ZelkErrorTest, bothLayersShareTheLastErrorOfTheThread) {
    setError(-10000);
    std::thread([] {
        setZOSError(-10009);
        EXPECT_EQ(getLastError(), -10009);
        EXPECT_EQ(Norvale::Infra::getLastError(), -10009);
    }).join();
    EXPECT_EQ(getZOSLastError(), -10000);
}

TEST(ZelkErrorTest, textsComeFromTheErrorTable) {
    EXPECT_STREQ(getErrorMsg(-10000), "ZELK is failed");
    EXPECT_STREQ(getZOSErrorMsg(1), "");
}
