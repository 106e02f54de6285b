#include <gtest/gtest.h>

#include <map>
#include <sstream>

#include "tests/media/nalkit/Handmade.h"
#include "tests/media/nalkit/Helper.h"

namespace {

using handmade::Pps;
using handmade::Slice;
using namespace Norvale::Nalkit;
using testing::internal::CaptureStdout;
using testing::internal::GetCapturedStdout;

struct Picture {
    size_t position;
    int width, height;
    bool key;
    bool operator==(const Picture&) const = default;
};
void PrintTo(const Picture& picture, std::ostream* out) {
    *out << picture.position << ": " << picture.width << "x" << picture.height
         << (picture.key ? " key" : "");
}

// What ffprobe tells about the frames of a stream, in stream order. The library lets a frame begin
// at a start code of three bytes, and counts supplemental information in front of it to the frame
// before.
std::vector<Picture> probe(const std::string& path, const std::string& stream) {
    std::map<size_t, Picture> found;
    std::istringstream lines(ffprobe("frame=key_frame,pkt_pos,width,height", path));
    for (std::string line; std::getline(lines, line);) {
        int key;
        Picture picture{};
        if (sscanf(line.c_str(), "%d,%zu,%d,%d", &key, &picture.position, &picture.width,
                   &picture.height) != 4)
            continue;
        picture.key = key != 0;
        constexpr std::string_view kStartCode("\0\0\1", 3);
        if (picture.position != 0) picture.position = stream.find(kStartCode, picture.position);
        while ((stream[picture.position + 3] & 31) == 6)
            picture.position = stream.find(kStartCode, picture.position + 3);
        found[picture.position] = picture;
    }
    std::vector<Picture> pictures;
    for (const auto& [position, picture] : found) pictures.push_back(picture);
    return pictures;
}

TEST(NalkitParser, ReadsWhatFfprobeReads) {
    struct {
        std::string source, options, parameters;
        int rate, references;
    } cases[] = {
        {"size=320x240:rate=25", "-profile:v baseline", "slices=4", 25, 3},
        {"size=426x242:rate=30000/1001", "-profile:v main", "bframes=3:b-pyramid=normal", 29, 5},
        {"size=1278x718:rate=50", "-profile:v high", "bframes=2:aud=1:slices=3", 50, 4},
        {"size=720x576:rate=25", "-flags +ildct+ilme", "tff=1:weightp=0:bframes=1:slices=2", 25, 4},
        {"size=720x480:rate=25", "-flags +ildct+ilme -coder vlc", "bff=1:weightp=0", 25, 4},
        {"size=322x242:rate=12", "-pix_fmt gray",
         "cqm=jvt:nal-hrd=vbr:vbv-maxrate=900:vbv-bufsize=900", 12, 4},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.source + " " + c.options + " " + c.parameters);
        TempFolder folder;
        const std::string stream =
            encode(folder, "a.h264", c.source, c.options,
                   "ref=" + std::to_string(c.references) + ":" + c.parameters);
        Helper helper;
        std::vector<Picture> pictures;
        for (std::string_view rest = stream; !rest.empty();) {
            ASSERT_EQ(helper.parse(rest), 0) << pictures.size();
            const NVSP_FRAME_INFO& frame = helper.frame;
            ASSERT_GT(frame.frame_length, 0);
            pictures.push_back(
                {stream.size() - rest.size(), frame.width, frame.height, frame.frame_type == 0});
            rest.remove_prefix(static_cast<size_t>(frame.frame_length));
            EXPECT_EQ(frame.frame_rate, c.rate);
            EXPECT_EQ(frame.ref_frame_count, c.references);
            EXPECT_EQ(frame.picture_structure, 3);
            EXPECT_EQ(frame.org_width, (frame.width + 15) / 16 * 16);
        }
        EXPECT_EQ(pictures.size(), 14u);
        EXPECT_EQ(pictures, probe(folder.path("a.h264"), stream));
    }
}

std::string_view text(const uint8_t* bytes, int length) {
    return {reinterpret_cast<const char*>(bytes), static_cast<size_t>(length)};
}

TEST(NalkitParser, HandsOutTheParameterSets) {
    const std::string sps = handmade::sps(handmade::sequenceSet()), pps = Pps{}.write();
    Helper helper;
    ASSERT_EQ(helper.parse(sps + pps), 0);
    EXPECT_EQ(helper.frame.frame_length, static_cast<int>(sps.size() + pps.size()));
    // The timing's zeros stand in the stream with emulation-prevention bytes between them.
    EXPECT_NE(sps.find(std::string_view("\0\0\3", 3)), sps.npos);
    EXPECT_EQ(text(helper.frame.sps, helper.frame.sps_len).find(std::string_view("\0\0\3", 3)),
              std::string_view::npos);
    // The last byte of this set holds nothing but its end mark.
    EXPECT_EQ(text(helper.frame.pps, helper.frame.pps_len), pps.substr(5, pps.size() - 6));

    // More than a kilobyte, all of it kept.
    SequenceSet large = handmade::sequenceSet();
    large.pic_order_cnt_type = 1;
    large.num_ref_frames_in_pic_order_cnt_cycle = 255;
    large.offset_for_ref_frame.fill(INT32_MAX);
    const BitWriter payload = H264_Parser_GenerateSeq_parameter_set_rbsp(large);
    CaptureStdout();
    ASSERT_EQ(helper.parse(handmade::unit(0x67, payload)), 0);
    EXPECT_NE(GetCapturedStdout().find("WARNING: ps(0) length is greater than"), std::string::npos);
    EXPECT_GT(helper.frame.sps_len, 1024);
    EXPECT_EQ(text(helper.frame.sps, helper.frame.sps_len),
              text(payload.bytes().data(), helper.frame.sps_len));
}

TEST(NalkitParser, FindsTheEndOfAFrame) {
    const SequenceSet frames = handmade::sequenceSet(), fields = handmade::fieldSequenceSet();
    const std::string frame = Slice{frames}.headerOnly();
    const std::string rest = Slice{.set = frames, .firstMacroblock = 2}.headerOnly();
    const std::string top = Slice{.set = fields, .structure = kTopField}.headerOnly();
    const std::string bottom = Slice{.set = fields, .structure = kBottomField}.headerOnly();
    const std::string delimiter("\0\0\1\x09\xF0", 5), empty("\0\0\0\1", 4);
    const struct {
        const SequenceSet& set;
        std::string frame, next, message;
    } cases[] = {
        {frames, frame + rest, frame, "Unexpected more data in current frame\n"},
        {frames, frame + rest, delimiter + frame, "nal_unit_type (9) should precede the VCL NAL\n"},
        {fields, top + bottom, top, ""},
        {fields, bottom, top, ""},
    };
    for (const auto& c : cases) {
        Helper helper;
        ASSERT_EQ(helper.parse(handmade::sps(c.set) + Pps{}.write()), 0);
        CaptureStdout();
        EXPECT_EQ(helper.parse(c.frame + c.next), 0);
        EXPECT_EQ(GetCapturedStdout(), c.message);
        // The first zero of the next start code is counted to the frame.
        EXPECT_EQ(static_cast<size_t>(helper.frame.frame_length),
                  c.frame.size() + (c.next[2] == 0 ? 1 : 0));
        EXPECT_EQ(helper.frame.frame_type, 1);
        EXPECT_EQ(helper.frame.width, 32);
        EXPECT_EQ(helper.frame.height, 32);
    }
    Helper helper;
    EXPECT_EQ(helper.parse(std::string_view("\0\0\1", 3)), 0);
    EXPECT_EQ(helper.frame.frame_length, 0);
    // Units without a header byte are no reason to miss the next one.
    ASSERT_EQ(helper.parse(empty + empty + handmade::sps(frames) + Pps{}.write() + frame), 0);
    EXPECT_EQ(helper.frame.width, 32);
}

TEST(NalkitParser, TellsTheOrderOfDisplay) {
    SequenceSet set = handmade::sequenceSet();
    set.log2_max_pic_order_cnt_lsb_minus4 = 0;  // the count begins anew at 16
    const struct {
        Slice picture;
        int place;
    } cases[] = {
        {{.set = set, .idr = true}, 2},
        {{.set = set, .orderCount = 6}, 8},
        {{.set = set, .reference = false, .orderCount = 2}, 4},
        {{.set = set, .orderCount = 12}, 14},
        {{.set = set, .orderCount = 2}, 20},
        {{.set = set, .reference = false, .orderCount = 14}, 16},
        {{.set = set, .idr = true}, 22},
        {{.set = set, .frameNum = 9, .orderCount = 12, .dropsReferences = true}, 24},
        {{.set = set, .type = 0, .frameNum = 1, .orderCount = 2}, 26},
    };
    Helper helper;
    ASSERT_EQ(helper.parse(handmade::sps(set) + Pps{}.write()), 0);
    for (const auto& c : cases) {
        ASSERT_EQ(helper.parse(c.picture.headerOnly()), 0);
        EXPECT_EQ(helper.displayPlace(), c.place);
    }
    set.pic_order_cnt_type = 2;
    ASSERT_EQ(helper.parse(handmade::sps(set)), 0);
    EXPECT_EQ(helper.displayPlace(), -1);
}

TEST(NalkitParser, TellsTheOrderOfInterlacedPictures) {
    TempFolder folder;
    std::string stream = encode(folder, "bottom.h264", "size=64x64:rate=25", "-flags +ildct+ilme",
                                "bff=1:bframes=0:weightp=0");
    Helper frames;
    for (int place = 3; !stream.empty(); place += 2) {
        ASSERT_EQ(frames.parse(stream), 0);
        EXPECT_EQ(frames.displayPlace(), place);
        stream.erase(0, static_cast<size_t>(frames.frame.frame_length));
    }

    const SequenceSet set = handmade::fieldSequenceSet();
    const Slice top{.set = set, .idr = true, .structure = kTopField};
    const Slice bottom{.set = set, .structure = kBottomField, .orderCount = 1};
    Helper fields;
    for (int place : {2, 4, 6}) {
        ASSERT_EQ(fields.parse(handmade::sps(set) + Pps{}.write() + top.headerOnly() +
                               bottom.headerOnly()),
                  0);
        EXPECT_EQ(fields.displayPlace(), place);
    }
}

TEST(NalkitParser, TellsWhyAStreamIsRefused) {
    const SequenceSet set = handmade::sequenceSet();
    auto changed = [&](auto change) {
        SequenceSet other = set;
        change(other);
        return handmade::sps(other);
    };
    const std::string sets = handmade::sps(set) + Pps{}.write();
    const std::string slice = "Parse slice header fail\n", sps = "Parse sps fail\n";
    const struct {
        std::string stream;
        int result;
        std::string message;
    } cases[] = {
        {Slice{.set = set, .type = 0}.headerOnly(), -7, ""},
        {sets + Slice{.set = set, .deblocking = 0, .deblockingOffset = 7}.headerOnly(), -1,
         "Invalid slice_alpha_c0_offset(14), slice_beta_offset(14)\n" + slice},
        {sets + Slice{.set = set, .qpDelta = 26}.headerOnly(), -2, "QP out of range\n" + slice},
        {sets + Slice{.set = set, .pps = {.id = 7}}.headerOnly(), -3,
         "PPS referenced in slice header is invalid\n" + slice},
        {sets + Slice{.set = set, .type = 3}.headerOnly(), -4,
         "slice_type(6) not supported\n" + slice},
        {sets + Slice{.set = set, .idr = true, .type = 0}.headerOnly(), -5,
         "IDR Nal containing Non-IDR slice\n" + slice},
        {sets + Slice{.set = set, .type = 10}.headerOnly(), -6, "slice type too large\n" + slice},
        {Pps{}.write(), -8, "Sps referenced in pps is invalid\nParse pps fail\n"},
        {sets + Pps{.id = 256}.write(), -9, "INvalid pps_id\nParse pps fail\n"},
        {changed([](SequenceSet& s) { s.num_units_in_tick = 0; }), -11,
         "sps->num_units_in_tick: 0\ndecode_vui_parameters fail\n" + sps},
        {changed([](SequenceSet& s) { s.seq_parameter_set_id = 32; }), -12,
         "Invalid sps id: 32\n" + sps},
        {sets + Slice{.set = set, .idr = true}.headerOnly() +
             Slice{.set = set, .firstMacroblock = 1}.headerOnly(),
         -13, "Frame containing both idr and non-idr\n"},
        {sets + Slice{.set = set, .idr = true, .reference = false}.headerOnly(), -14,
         "IDR nal with nal_ref_idc(0)\nParse Nal fail\n"},
        {std::string("\0\0\1\x94\1", 5), -14,
         "forbidden_zero_bit (0) and  nal_unit_type(20)\n\nParse Nal fail\n"},
        {sets + Slice{.set = set, .idr = true, .frameNum = 3}.headerOnly(), -16,
         "ERROR: IDR frame_num start with 3\n" + slice},
        // Sets that break a rule are no failure, but without another one nothing can be read.
        {changed([](SequenceSet& s) { s.profile_idc = 118; }), 0, "Invalid profile: 118\n" + sps},
        {changed([](SequenceSet& s) { s.profile_idc = 110, s.bit_depth_luma_minus8 = 2; }), 0,
         "Only support 8-bit 4:2:0 format\n" + sps},
        {changed([](SequenceSet& s) { s.pic_order_cnt_type = 3; }), 0,
         "Invalid poc type(3)\n" + sps},
        {changed([](SequenceSet& s) { s.log2_max_frame_num_minus4 = 0xFFFFFFFE; }), 0,
         "Invalid frame number or poc fields\n" + sps},
        {changed([](SequenceSet& s) { s.pic_width_in_mbs = 512; }), 0,
         "Invalid Dimension(512x2)\n" + sps},
        {changed(
             [](SequenceSet& s) { s.frame_cropping_flag = true, s.frame_crop_top_offset = 16; }),
         0, "Invalid cropping\n" + sps},
        {changed([](SequenceSet& s) { s.profile_idc = 66, s.frame_mbs_only_flag = false; }), 0,
         "Interlace is not support for BASELINE\n" + sps},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.message);
        Helper helper;
        CaptureStdout();
        const int result = helper.parse(c.stream);
        EXPECT_EQ(GetCapturedStdout(), c.message);
        EXPECT_EQ(result, c.result);
        EXPECT_EQ(helper.frame.frame_length, 0);
    }
    Helper helper;
    EXPECT_EQ(H264_Parser_Start(nullptr, nullptr, nullptr), -7);
}

// A set that breaks a rule leaves the stream with the sets it had; a picture set that does so
// leaves its slot empty.
TEST(NalkitParser, GoesOnAfterARefusedSet) {
    const SequenceSet set = handmade::sequenceSet();
    SequenceSet refused = set;
    refused.profile_idc = 118;
    refused.seq_parameter_set_id = 1;
    Helper helper;
    ASSERT_EQ(helper.parse(handmade::sps(set) + Pps{}.write()), 0);
    const std::string kept(text(helper.frame.sps, helper.frame.sps_len));
    const std::string frame = handmade::sps(refused) + Slice{set}.headerOnly();
    ASSERT_EQ(helper.parse(frame), 0);
    EXPECT_EQ(helper.frame.frame_length, static_cast<int>(frame.size()));
    EXPECT_EQ(helper.frame.frame_type, 1) << "no set came that can be used";
    EXPECT_EQ(text(helper.frame.sps, helper.frame.sps_len), kept);

    SequenceSet baseline = set;
    baseline.profile_idc = 66;
    ASSERT_EQ(helper.parse(handmade::sps(baseline) + Pps{.cabac = true}.write()), 0);
    EXPECT_EQ(helper.parse(Slice{set}.headerOnly()), -3);
}

TEST(NalkitParser, TakesTheSizeFromTheSetThatASliceNames) {
    const SequenceSet small = handmade::sequenceSet();
    SequenceSet large = small;
    large.seq_parameter_set_id = 1;
    large.pic_width_in_mbs = 8;
    Helper helper;
    ASSERT_EQ(helper.parse(handmade::sps(small) + handmade::sps(large) + Pps{}.write() +
                           Pps{.id = 1, .sequenceId = 1}.write()),
              0);
    for (uint32_t id : {0, 1, 0}) {
        ASSERT_EQ(helper.parse(Slice{.set = small, .pps = {.id = id}}.headerOnly()), 0);
        EXPECT_EQ(helper.frame.width, id == 0 ? 32 : 128);
    }
}

TEST(NalkitParser, NoticesMissingFrames) {
    // The numbers of reference pictures of which only the last one may be out of order.
    const struct {
        std::vector<uint32_t> numbers;
        int result;
    } cases[] = {
        {{0, 1, 2, 5}, -16}, {{0, 1, 2, 1}, -16}, {{0, 1, 2, 3}, 0},
        {{0, 1, 2, 0}, 0},   {{14, 15, 0, 1}, 0}, {{14, 15, 1}, -16},
    };
    for (PictureStructure structure : {kFrame, kTopField}) {
        const SequenceSet set =
            structure == kFrame ? handmade::sequenceSet() : handmade::fieldSequenceSet();
        for (const auto& c : cases) {
            SCOPED_TRACE(testing::PrintToString(c.numbers));
            Helper helper;
            ASSERT_EQ(helper.parse(handmade::sps(set) + Pps{}.write()), 0);
            int result = 0;
            for (size_t i = 0; i < c.numbers.size(); ++i) {
                ASSERT_EQ(result, 0);
                // Only P slices have to follow.
                Slice slice{.set = set,
                            .type = i == 0 ? 2u : 0u,
                            .structure = structure,
                            .frameNum = c.numbers[i]};
                std::string picture = slice.headerOnly();
                slice.structure = kBottomField;
                if (structure != kFrame) picture += slice.headerOnly();
                result = helper.parse(picture);
            }
            EXPECT_EQ(result, c.result);
        }
    }
}

TEST(ScalingLists, FallBackAsTheStandardTells) {
    BitWriter out;
    out.u_1(true);
    for (int i = 0; i < 3; ++i) out.se_v(i);  // 8 9 11 and on with it
    out.se_v(-11);
    out.u_v(2, 0);
    out.u_1(true);
    out.se_v(-8);  // the default list
    out.u_v(4, 0b0001);
    for (int i = 0; i < 64; ++i) out.se_v(1);
    out.trailingBits();
    ScalingLists fallBack = kDefaultScalingLists, lists{};
    fallBack.lists8x8[0].fill(7);
    Norvale::Media::BitReader bits(out.bytes());
    EXPECT_EQ(H264_Parser_decode_scaling_matrices(bits, lists, fallBack, true), 0b10001001);
    const std::array<uint8_t, 16> read = {8,  9,  11, 11, 11, 11, 11, 11,
                                          11, 11, 11, 11, 11, 11, 11, 11};
    EXPECT_EQ(lists.lists4x4[2], read);
    EXPECT_EQ(lists.lists4x4[5], kDefaultScalingLists.lists4x4[3]);
    EXPECT_EQ(lists.lists8x8[0], fallBack.lists8x8[0]);
    // Values stand in a stream along the diagonals, from 9 on.
    EXPECT_EQ(lists.lists8x8[1][1], 10);
    EXPECT_EQ(lists.lists8x8[1][8], 11);
    EXPECT_EQ(lists.lists8x8[1][16], 12);
    EXPECT_EQ(lists.lists8x8[1][2], 14);
    EXPECT_EQ(lists.lists8x8[1][7], 37);
    EXPECT_EQ(lists.lists8x8[1][63], 72);
}

}  // namespace
