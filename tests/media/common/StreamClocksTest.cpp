#include "media/common/StreamClocks.h"

#include <gtest/gtest.h>

namespace {

using namespace Norvale::Media;

TEST(StreamClocks, DontDrift) {
    const struct {
        uint32_t rate;
        double exact;
    } cases[] = {{7, 7}, {23, 24 / 1.001}, {25, 25}, {29, 30 / 1.001}, {30, 30}, {59, 60 / 1.001}};
    for (const auto& [rate, exact] : cases) {
        Steps steps;
        const auto pictures = static_cast<int>(3600 * exact);
        uint64_t ticks = 0;
        for (int i = 0; i < pictures; ++i) ticks += PictureStep(rate).count(steps);
        EXPECT_NEAR(double(ticks), 90000. * pictures / exact, 1) << rate;
        EXPECT_EQ(PictureRate(rate).timeOf(static_cast<uint64_t>(pictures)), ticks);
    }
}

TEST(StreamClocks, BelieveWhatIsNoJitter) {
    SoundClock clock;
    EXPECT_EQ(clock.next(700), 700);  // the beginning
    clock.add(1800);
    EXPECT_EQ(clock.next(2500 + SoundClock::kMostJitter), 2500);
    clock.add(1800);
    EXPECT_EQ(clock.next(90000), 90000);
    clock.add(1800);
    EXPECT_EQ(clock.next({}), 91800);
    clock.add(1800);
    EXPECT_EQ(clock.next(50000), 92700) << "a piece before the last one";

    SoundClock counted;
    counted.next({});
    counted.add(90000);
    EXPECT_EQ(counted.next(-900), -900) << "the first time that is told";
}

}  // namespace
