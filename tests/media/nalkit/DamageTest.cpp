#include <gtest/gtest.h>

#include <random>

#include "tests/media/nalkit/Handmade.h"
#include "tests/media/nalkit/Helper.h"

namespace {

using namespace Norvale::Nalkit;
using handmade::Pps;
using handmade::Slice;

// Whatever was read, the writers stay within the buffers that callers give them.
void parseAndWrite(Helper& helper, std::string_view stream) {
    helper.parse(stream);
    ASSERT_GE(helper.frame.frame_length, 0);
    ASSERT_LE(static_cast<size_t>(helper.frame.frame_length), stream.size());
    ASSERT_GE(helper.frame.width, 0);
    ASSERT_GE(helper.frame.height, 0);
    helper.repeated();
    helper.retimed(25);
}

// The heads of frames, which hold all that the library reads.
std::vector<std::string> samples() {
    TempFolder folder;
    std::vector<std::string> heads;
    for (const char* parameters : {"bframes=2:slices=2:cqm=jvt:nal-hrd=vbr:vbv-maxrate=500:"
                                   "vbv-bufsize=500",
                                   "tff=1:weightp=0:cabac=0"}) {
        const std::string stream = encode(folder, "a.h264", "size=162x124:rate=25", "", parameters);
        Helper helper;
        for (std::string_view rest = stream; !rest.empty();) {
            if (helper.parse(rest) != 0) throw std::runtime_error("unreadable sample");
            const auto length = static_cast<size_t>(helper.frame.frame_length);
            heads.emplace_back(rest.substr(0, std::min<size_t>(length, 1500)));
            rest.remove_prefix(length);
        }
    }
    return heads;
}

TEST(Nalkit, SurvivesDamagedStreams) {
    const std::vector<std::string> heads = samples();
    testing::internal::CaptureStdout();  // every fault is reported there
    std::mt19937 random(5);
    {
        Helper helper;
        for (size_t size = 0; size <= heads[0].size(); ++size)
            parseAndWrite(helper, std::string_view(heads[0]).substr(0, size));
        for (int round = 0; round < 5000; ++round) {
            std::string frame = heads[random() % heads.size()];
            for (unsigned count = 1 + random() % 6; count > 0; --count)
                frame[random() % std::min<size_t>(frame.size(), 100)] = static_cast<char>(random());
            parseAndWrite(helper, frame);
        }
    }
    testing::internal::GetCapturedStdout();
}

// Lists that claim to be endless end with their unit.
TEST(Nalkit, EndsListsWithTheirUnit) {
    const SequenceSet set = handmade::sequenceSet();
    Helper helper;
    ASSERT_EQ(helper.parse(handmade::sps(set) + Pps{}.write()), 0);
    for (uint32_t groupType : {0, 2, 6}) {
        BitWriter out;
        out.ue_v(1);
        out.ue_v(0);
        out.u_v(2, 0);
        out.ue_v(0xFFFFFFFE);
        out.ue_v(groupType);
        out.ue_v(0xFFFFFFFE);
        out.trailingBits();
        EXPECT_EQ(helper.parse(handmade::unit(0x68, out)), 0);
    }
}

// A caller's buffer is as large as the part of a picture that is shown.
TEST(Nalkit, WritesNoMoreThanAPictureHolds) {
    SequenceSet set = handmade::sequenceSet();
    set.pic_width_in_mbs = 511;
    set.frame_cropping_flag = true;
    set.frame_crop_right_offset = 511 * 8 - 1;
    set.frame_crop_bottom_offset = 15;
    const Pps pps{.cabac = true};
    Helper helper;
    ASSERT_EQ(
        helper.parse(handmade::sps(set) + pps.write() + Slice{.set = set, .pps = pps}.headerOnly()),
        0);
    EXPECT_EQ(helper.frame.width, 2);
    EXPECT_EQ(helper.frame.height, 2);
    EXPECT_EQ(helper.repeated(), "");
}

}  // namespace
