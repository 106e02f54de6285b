#include "media/avsplit/es/H264ESParser.h"

#include <algorithm>
#include <array>

#include "media/common/Annexb.h"
#include "media/common/BitReader.h"
#include "media/nalkit/Nalkit.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kInvalid = SP_FRAME_SUB_TYPE_DATA_INVALID;

bool isSlice(int nalType) {
    return nalType == 1 || nalType == 5;
}

// By slice_type: P, B, I, SP, SI, and the same for a picture of one kind only.
constexpr int kSliceKinds[] = {SP_FRAME_SUB_TYPE_VIDEO_P_FRAME,
                               SP_FRAME_SUB_TYPE_VIDEO_B_FRAME,
                               SP_FRAME_SUB_TYPE_VIDEO_I_FRAME,
                               kInvalid,
                               kInvalid,
                               SP_FRAME_SUB_TYPE_VIDEO_P_FRAME,
                               SP_FRAME_SUB_TYPE_VIDEO_B_FRAME,
                               SP_FRAME_SUB_TYPE_VIDEO_I_FRAME};

int sliceKind(uint32_t sliceType) {
    return sliceType < std::size(kSliceKinds) ? kSliceKinds[sliceType] : kInvalid;
}

// The payload of the first unit in some bytes, without its emulation-prevention bytes. Headers are
// short: no more than the first 256 bytes are looked at.
class Payload {
  public:
    Payload(const unsigned char* nal, unsigned size) {
        std::span<const uint8_t> data(nal, std::min(size, 256U));
        size_t at = Media::findStartCode(data) + 4;
        int zeros = 0;
        for (; at < data.size(); ++at) {
            if (zeros >= 2 && data[at] == 3) {
                zeros = 0;
                continue;
            }
            zeros = data[at] ? 0 : zeros + 1;
            m_bytes[m_size++] = data[at];
        }
        bits = Media::BitReader({m_bytes.data(), m_size});
    }
    Payload(const Payload&) = delete;
    Payload& operator=(const Payload&) = delete;

    Media::BitReader bits;

  private:
    std::array<unsigned char, 256> m_bytes;
    unsigned m_size = 0;
};

bool hasChromaFields(unsigned profile) {
    constexpr unsigned kProfiles[] = {100, 110, 122, 144, 44, 244};
    return std::find(std::begin(kProfiles), std::end(kProfiles), profile) != std::end(kProfiles);
}

void skipScalingList(Media::BitReader& bits, int size) {
    int last = 8, next = 8;
    for (int i = 0; i < size && next; ++i) {
        next = (last + bits.se()) & 0xFF;
        if (next) last = next;
    }
}

void skipChromaFields(Media::BitReader& bits) {
    unsigned chromaFormat = bits.ue();
    if (chromaFormat == 3) bits.skip(1);
    bits.ue();
    bits.ue();
    bits.skip(1);
    if (!bits.flag()) return;
    int lists = chromaFormat == 3 ? 12 : 8;
    for (int i = 0; i < lists; ++i)
        if (bits.flag()) skipScalingList(bits, i < 6 ? 16 : 64);
}

bool skipPictureOrder(Media::BitReader& bits) {
    constexpr unsigned kLongestCycle = 15;
    switch (bits.ue()) {
        case 0:
            bits.ue();
            return true;
        case 1: {
            bits.skip(1);
            bits.se();
            bits.se();
            unsigned cycle = bits.ue();
            if (cycle > kLongestCycle) return false;
            while (cycle--) bits.se();
            return true;
        }
        case 2:
            return true;
        default:
            return false;
    }
}

// From the usability information; 0 when it has no timing.
uint32_t readFrameRate(Media::BitReader& bits) {
    if (bits.flag() && bits.read(8) == 255) bits.skip(32);  // aspect ratio
    if (bits.flag()) bits.skip(1);                          // overscan
    if (bits.flag()) {                                      // video signal type
        bits.skip(3 + 1);
        if (bits.flag()) bits.skip(24);
    }
    if (bits.flag()) {  // chroma location
        bits.ue();
        bits.ue();
    }
    if (!bits.flag()) return 0;
    uint64_t unitsInTick = bits.read(32), timeScale = bits.read(32);
    return unitsInTick ? static_cast<uint32_t>(timeScale / (2 * unitsInTick)) : 0;
}

}  // namespace

CH264ESParser::~CH264ESParser() {
    if (m_handle) H264_Parser_Close(m_handle);
}

int CH264ESParser::Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) {
    if (!m_handle) m_handle = H264_Parser_Open();
    NVSP_INPUT_PARAM input{};
    input.pstream = const_cast<unsigned char*>(buf);
    input.stream_len = static_cast<int>(len);
    NVSP_FRAME_INFO info{};
    int result = H264_Parser_Start(m_handle, &input, &info);
    if (result < 0) {
        frame.frameSubType = kInvalid;
    } else {
        frame.frameSubType = info.frame_type;
        frame.frameRate = m_toldRate = info.frame_rate;
        frame.width = info.width;
        frame.height = info.height;
        frame.pictrueStructure = info.picture_structure;
    }
    if (frame.frameRate == 0) frame.frameRate = 25;
    return result;
}

std::optional<int64_t> CH264ESParser::GetDisplayPlace() const {
    int64_t place;
    if (!m_handle || H264_Parser_Display_Place(m_handle, &place) < 0) return {};
    return place;
}

int CH264ESParser::GetFrameSubType(const unsigned char* buf, unsigned len) {
    for (const Media::NalUnit& unit : Media::NalUnits({buf, len})) {
        if (!isSlice(unit.h264Type())) continue;
        Media::BitReader bits(unit.bytes.subspan(1));
        bits.ue();
        return sliceKind(bits.ue());
    }
    return kInvalid;
}

bool CH264ESParser::IsFullFrame(const unsigned char* buf, unsigned len) {
    for (const Media::NalUnit& unit : Media::NalUnits({buf, len}))
        if (isSlice(unit.h264Type())) return true;
    return false;
}

int CH264ESParser::GetPicStructure(const unsigned char* buf, unsigned len) {
    h264Slice slice{};
    for (const Media::NalUnit& unit : Media::NalUnits({buf, len}))
        if (isSlice(unit.h264Type()))
            ParseSlice(buf + unit.offset, static_cast<unsigned>(len - unit.offset), slice);
    return static_cast<int>(slice.picture_structure);
}

int CH264ESParser::ParseSlice(const unsigned char* nal, unsigned size, h264Slice& slice) {
    Payload payload(nal, size);
    Media::BitReader& bits = payload.bits;
    slice.first_mb_in_slice = bits.ue();
    slice.slice_type = bits.ue();
    slice.frame_type = static_cast<uint32_t>(sliceKind(slice.slice_type));
    bits.ue();  // picture parameter set
    slice.frame_num = bits.read(m_log2_max_frame_num_minus4 + 4);
    slice.picture_structure = 3;
    if (!m_frame_mbs_only_flag && bits.flag()) slice.picture_structure = 1 + bits.flag();
    return 0;
}

int CH264ESParser::ParseSPS(const unsigned char* nal, unsigned size, h264SPS& sps) {
    sps = {};
    Payload payload(nal, size);
    Media::BitReader& bits = payload.bits;
    unsigned profile = bits.read(8);
    bits.skip(8 + 8);  // constraints, level
    bits.ue();         // the set's number
    if (hasChromaFields(profile)) skipChromaFields(bits);
    m_log2_max_frame_num_minus4 = std::min(bits.ue(), 12U);
    if (!skipPictureOrder(bits)) return 0;
    bits.ue();  // reference frames
    bits.skip(1);

    constexpr unsigned kMost = 4096;  // macroblocks; nothing real comes near
    unsigned columns = bits.ue(), rows = bits.ue();
    if (columns >= kMost || rows >= kMost) return 0;
    sps.width = (columns + 1) * 16;
    sps.height = (rows + 1) * 16;
    m_frame_mbs_only_flag = bits.flag();
    if (!m_frame_mbs_only_flag) {
        sps.height *= 2;
        sps.interlace = 1;
        bits.skip(1);
    }
    bits.skip(1);
    if (bits.flag())  // cropping
        for (int i = 0; i < 4; ++i) bits.ue();
    sps.framerate = bits.flag() ? readFrameRate(bits) : 0;
    if (sps.framerate == 0) sps.framerate = 25;
    return 0;
}

}  // namespace Norvale::Avsplit
