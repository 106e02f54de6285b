#include "storage/client/erasure/JerasureChecker.h"

#include <gtest/gtest.h>

#include "tests/support/TempFolder.h"

using namespace Norvale::ZELK;

namespace {

const std::string kNoAvx = "fpu mmx sse sse2 ssse3 sse4_1 sse4_2 pclmulqdq";

bool check(const std::string& cpuInfo, std::string& message) {
    const TempFolder folder;
    folder.write("cpuinfo", cpuInfo);
    return CJerasureChecker(folder.path("cpuinfo")).checkSupportAll(message);
}

std::string cpu(const std::string& flags) {
    return "processor\t: 0\nflags\t\t: " + flags + "\nvmx flags\t: vnmi\nbugs\t\t:\n\n";
}

}  // namespace

TEST(JerasureCheckerTest, everyCpuNeedsAllFlags) {
    std::string message;
    EXPECT_TRUE(check(cpu(kNoAvx + " avx") + cpu(kNoAvx + " avx2"), message));
    EXPECT_EQ(message, "");
    EXPECT_FALSE(check(cpu(kNoAvx + " avx") + cpu(kNoAvx) + cpu("fpu"), message));
    EXPECT_EQ(message, "cpu 1 :" + kNoAvx + "  not support avx\n");
}

TEST(JerasureCheckerTest, filesWithoutFlagsPassAndMissingOnesFail) {
    std::string message;
    EXPECT_TRUE(check("processor\t: 0\n", message));
    EXPECT_FALSE(CJerasureChecker("/nowhere/cpuinfo").checkSupportAll(message));
}
