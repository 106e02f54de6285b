#include "platform/kbl/Log.h"

#include <gtest/gtest.h>

namespace {

TEST(Log, WritesOneLineForEachCall) {
    testing::internal::CaptureStderr();
    kbl::DPrintLog::Log("a.cpp", 1, "f", "", 4, "off");
    kbl::DPrintLog::SetStderr(true);
    std::string longText(5000, 'x');
    kbl::DPrintLog::Log("dir/a.cpp", 12, "run", "", 4, "\nrecv size=%d %s\n", 5, longText.c_str());
    kbl::DPrintLog::SetStderr(false);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "a.cpp:12 run recv size=5 " + longText + "\n");
}

}  // namespace
