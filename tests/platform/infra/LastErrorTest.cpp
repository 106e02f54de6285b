#include "platform/infra/LastError.h"

#include <gtest/gtest.h>

#include <thread>

namespace Norvale::Infra {
namespace {

TEST(LastError, BelongsToTheThread) {
    setLastError(-5);
    int inOther = -1;
    std::thread([&] {
        inOther = getLastError();
        setLastError(9);
    }).join();
    EXPECT_EQ(inOther, 0);
    EXPECT_EQ(getLastError(), -5);
}

TEST(LastError, TextsAreNeverNull) {
    EXPECT_STREQ(getErrMsg(70001), "");
    setErrorMessage(70002, "first");
    setErrorMessage(70002, std::string("second\0rest", 11));
    EXPECT_EQ(getErrorMessage(70002), "second");
    setErrMsg(70002, nullptr);
    EXPECT_STREQ(getErrMsg(70002), "");
}

}  // namespace
}  // namespace Norvale::Infra
