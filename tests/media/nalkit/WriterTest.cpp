#include <gtest/gtest.h>

#include "media/common/Annexb.h"
#include "media/nalkit/NalDecoder.h"
#include "tests/media/nalkit/Handmade.h"
#include "tests/media/nalkit/Helper.h"

namespace {

using handmade::Pps;
using handmade::Slice;
using namespace Norvale;
using namespace Norvale::Nalkit;

// The pictures of a stream as ffmpeg decodes them. Warnings, and pictures that it had to mend, end
// the test.
std::vector<std::string> decode(const std::string& stream, size_t pictureSize) {
    TempFolder folder;
    folder.write("a.h264", stream);
    const std::string log = runTool(
        "ffmpeg", "-v level+info -nostats -threads 1 -i " + folder.path("a.h264") +
                      " -fps_mode passthrough -vf setpts=10*N/TB -pix_fmt yuv420p -f rawvideo " +
                      folder.path("out"));
    for (const char* sign : {"[warning]", "[error]", "concealing"})
        if (log.find(sign) != log.npos) throw std::runtime_error(log);
    const std::string out = folder.read("out");
    std::vector<std::string> pictures;
    for (size_t i = 0; i < out.size(); i += pictureSize)
        pictures.push_back(out.substr(i, pictureSize));
    return pictures;
}

TEST(NalkitWriter, RetimesAStreamAndRepeatsItsPictures) {
    struct {
        std::string name, options, parameters;
        bool repeat = true;
    } cases[] = {
        {"progressive CAVLC", "-coder vlc", "bframes=0:slices=3"},
        {"progressive CABAC", "-coder ac", "bframes=0:deblock=-2,3"},
        {"interlaced CAVLC", "-flags +ildct+ilme -coder vlc", "bframes=0:weightp=0:tff=1"},
        {"interlaced CABAC", "-flags +ildct+ilme -coder ac", "bframes=0:weightp=0:bff=1"},
        // A repeated picture would have to wait for the B frames that are shown before it.
        {"with B frames", "", "bframes=2:b-adapt=0", false},
    };
    constexpr size_t kPictureSize = 162 * 124 * 3 / 2;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        TempFolder folder;
        const std::string stream =
            encode(folder, "a.h264", "size=162x124:rate=25", c.options, c.parameters);
        Helper helper;
        std::string changed;
        for (std::string_view rest = stream; !rest.empty();) {
            ASSERT_EQ(helper.parse(rest), 0);
            const auto length = static_cast<size_t>(helper.frame.frame_length);
            const auto* bytes = reinterpret_cast<const uint8_t*>(rest.data());
            for (const Media::NalUnit& unit : Media::NalUnits({bytes, length})) {
                if (unit.h264Type() == kNalSequenceSet)
                    changed += helper.retimed(15);
                else
                    changed += rest.substr(unit.offset, unit.prefix + unit.bytes.size());
            }
            if (c.repeat) changed += helper.repeated();
            rest.remove_prefix(length);
        }
        EXPECT_EQ(ffprobe("stream=r_frame_rate", folder.write("b.h264", changed)), "15/1\n");
        std::vector<std::string> expected;
        for (const std::string& picture : decode(stream, kPictureSize))
            expected.insert(expected.end(), c.repeat ? 2 : 1, picture);
        EXPECT_EQ(expected.size(), c.repeat ? 28u : 14u);
        EXPECT_TRUE(decode(changed, kPictureSize) == expected);
    }
}

constexpr size_t kHandmadeSize = 32 * 32 * 3 / 2;

// The arithmetic coder starts from a state of its own for each of these.
TEST(NalkitWriter, RepeatsWithEveryStartOfTheArithmeticCoder) {
    const SequenceSet set = handmade::sequenceSet();
    const Pps pps{.id = 1, .cabac = true, .weighted = true, .referencesMinus1 = 2};
    Helper helper;
    std::string stream = handmade::sps(set) + Pps{}.write() + pps.write() +
                         Slice{.set = set, .idr = true}.picture(1);
    ASSERT_EQ(helper.parse(stream), 0);
    uint32_t count = 1;
    for (uint32_t cabacInit = 0; cabacInit < 3; ++cabacInit) {
        for (int qp = 0; qp < 52; ++qp) {
            const Slice slice{.set = set,
                              .pps = pps,
                              .reference = false,
                              .type = 0,
                              .frameNum = 1,
                              .orderCount = 2 * count++,
                              .cabacInit = cabacInit,
                              .qpDelta = qp - 26,
                              .deblocking = 2,
                              .deblockingOffset = qp % 13 - 6};
            ASSERT_EQ(helper.parse(slice.headerOnly()), 0);
            stream += helper.repeated();
        }
    }
    const std::vector<std::string> pictures = decode(stream, kHandmadeSize);
    EXPECT_EQ(pictures, std::vector<std::string>(count, pictures.at(0)));
}

TEST(NalkitWriter, RepeatsFields) {
    const SequenceSet set = handmade::fieldSequenceSet();
    for (bool cabac : {false, true}) {
        SCOPED_TRACE(cabac);
        // The pictures themselves are always in CAVLC; the second set is for the repeats.
        std::string stream =
            handmade::sps(set) + Pps{}.write() + Pps{.id = 1, .cabac = cabac}.write();
        Helper together, apart;
        ASSERT_EQ(together.parse(stream), 0);
        ASSERT_EQ(apart.parse(stream), 0);
        std::string longer = stream;
        for (uint32_t i = 0; i < 20; ++i) {
            Slice top{.set = set,
                      .idr = i == 0,
                      .structure = kTopField,
                      .frameNum = i % 16,
                      .orderCount = 2 * i};
            Slice bottom{
                .set = set, .structure = kBottomField, .frameNum = i % 16, .orderCount = 2 * i + 1};
            const std::string fields = top.picture(2 * i) + bottom.picture(2 * i + 1);
            stream += fields;
            top.pps.id = bottom.pps.id = 1;
            top.pps.cabac = bottom.pps.cabac = cabac;

            ASSERT_EQ(together.parse(top.headerOnly() + bottom.headerOnly()), 0);
            const std::string repeated = together.repeated();
            ASSERT_EQ(apart.parse(top.headerOnly()), 0);
            std::string one = apart.repeated();
            ASSERT_EQ(apart.parse(bottom.headerOnly()), 0);
            EXPECT_EQ(repeated, one + apart.repeated());
            longer += fields + repeated;
        }
        std::vector<std::string> expected;
        for (const std::string& picture : decode(stream, kHandmadeSize))
            expected.insert(expected.end(), 2, picture);
        EXPECT_EQ(expected.size(), 40u);
        EXPECT_EQ(decode(longer, kHandmadeSize), expected);
    }
}

// What the library reads from a set it writes back, but for the timing.
TEST(NalkitWriter, KeepsWhatASequenceSetSays) {
    SequenceSet full = handmade::fieldSequenceSet();
    full.profile_idc = 44;
    full.constraint_flags = 0x5A;
    full.seq_parameter_set_id = 31;
    full.seq_scaling_matrix_present_flag = true;
    full.scalingListsPresent = 0xA5;
    for (size_t i = 0; i < 64; ++i) {
        full.scalingLists.lists8x8[1][i] = static_cast<uint8_t>(255 - i * 3);
        for (auto& list : full.scalingLists.lists4x4)
            list[i % 16] = static_cast<uint8_t>(1 + i * 37 % 255);
    }
    full.log2_max_frame_num_minus4 = 12;
    full.pic_order_cnt_type = 1;
    full.offset_for_non_ref_pic = -70000;
    full.offset_for_top_to_bottom_field = INT32_MAX;
    full.num_ref_frames_in_pic_order_cnt_cycle = 255;
    for (int i = 0; i < 255; ++i) full.offset_for_ref_frame[static_cast<size_t>(i)] = i - 100;
    full.mb_adaptive_frame_field_flag = true;
    full.frame_cropping_flag = true;
    full.frame_crop_right_offset = 3;
    full.frame_crop_bottom_offset = 1;
    full.num_units_in_tick = 1001;
    full.fixed_frame_rate_flag = true;

    SequenceSet untimed = handmade::sequenceSet();
    untimed.vui_parameters_present_flag = false;
    SequenceSet gray = handmade::sequenceSet();
    gray.profile_idc = 100;
    gray.chroma_format_idc = 0;

    for (SequenceSet set : {full, untimed, gray}) {
        SCOPED_TRACE(int{set.profile_idc});
        Helper helper;
        ASSERT_EQ(helper.parse(handmade::sps(set)), 0);
        ASSERT_EQ(helper.frame.frame_type, 0);
        set.time_scale = set.num_units_in_tick * 2 * 30;
        EXPECT_EQ(helper.retimed(30), handmade::sps(set));
    }
}

TEST(NalkitWriter, RetimesASetWhoseVuiHasNoTiming) {
    BitWriter out;  // 32x32, Baseline
    for (uint8_t byte : {66, 0, 30}) out.u_v(8, byte);
    for (uint32_t code : {0, 0, 2, 1}) out.ue_v(code);
    out.u_1(false);
    for (uint32_t code : {1, 1}) out.ue_v(code);
    out.u_v(4, 0b1101);  // frames only, inference, no cropping, VUI
    out.u_v(9, 0);
    out.trailingBits();
    Helper helper;
    ASSERT_EQ(helper.parse(handmade::unit(0x67, out)), 0);
    EXPECT_EQ(helper.frame.frame_rate, 0);
    ASSERT_EQ(helper.parse(helper.retimed(30)), 0);
    EXPECT_EQ(helper.frame.frame_rate, 30);
}

TEST(NalkitWriter, WritesNothingWithoutAStream) {
    uint8_t out[64];
    NVSP_INPUT_PARAM param = {out, 0, 25};
    EXPECT_EQ(H264_Enc_Iframe(nullptr, &param), -1);
    EXPECT_EQ(H264_Enc_Double_Frame(nullptr, out), -1);
    Helper helper;
    EXPECT_EQ(helper.retimed(25), "");
    EXPECT_EQ(helper.repeated(), "");
    SequenceSet set = handmade::sequenceSet();
    set.num_units_in_tick = 1 << 26;
    ASSERT_EQ(helper.parse(handmade::sps(set) + Pps{}.write()), 0);
    EXPECT_EQ(helper.repeated(), "") << "no picture yet";
    EXPECT_NE(helper.retimed(31), "");
    EXPECT_EQ(helper.retimed(32), "") << "the time scale has 32 bits";
    EXPECT_EQ(helper.retimed(0), "");
}

TEST(NalkitWriter, CountsOnFromTheLatestPicture) {
    const SequenceSet set = handmade::sequenceSet();
    struct {
        bool reference;
        uint32_t number, repeated;
    } cases[] = {{true, 3, 4}, {true, 15, 0}, {false, 3, 3}};
    for (const auto& c : cases) {
        const Slice last{
            .set = set, .reference = c.reference, .frameNum = c.number, .orderCount = 4095};
        Helper helper;
        ASSERT_EQ(helper.parse(handmade::sps(set) + Pps{}.write() + last.headerOnly()), 0);
        BitWriter expected;
        expected.ue_v(0);
        expected.ue_v(5);
        expected.ue_v(0);
        expected.u_v(4, c.repeated);
        expected.u_v(12, 0);     // order count
        expected.u_v(3, 0b110);  // one reference picture, in the usual order
        expected.se_v(0);        // quantisation
        expected.ue_v(0);        // deblocking, with its offsets
        expected.se_v(0);
        expected.se_v(0);
        expected.ue_v(4);  // macroblocks
        expected.trailingBits();
        EXPECT_EQ(helper.repeated(), handmade::unit(1, expected));
    }
}

}  // namespace
