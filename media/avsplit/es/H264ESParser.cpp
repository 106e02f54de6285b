#include "media/avsplit/es/H264ESParser.h"

#include <algorithm>
#include <array>

#include "media/avsplit/tools/BitsStream.h"
#include "media/common/Annexb.h"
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
        bits.Init(m_bytes.data(), m_size);
    }
    Payload(const Payload&) = delete;
    Payload& operator=(const Payload&) = delete;

    CBitsStream bits;

  private:
    std::array<unsigned char, 256> m_bytes;
    unsigned m_size = 0;
};

bool hasChromaFields(unsigned profile) {
    constexpr unsigned kProfiles[] = {100, 110, 122, 144, 44, 244};
    return std::find(std::begin(kProfiles), std::end(kProfiles), profile) != std::end(kProfiles);
}

void skipScalingList(CBitsStream& bits, int size) {
    int last = 8, next = 8;
    for (int i = 0; i < size && next; ++i) {
        next = (last + bits.GetSeGolomb()) & 0xFF;
        if (next) last = next;
    }
}

void skipChromaFields(CBitsStream& bits) {
    unsigned chromaFormat = bits.GetUeGolomb();
    if (chromaFormat == 3) bits.Skip(1);
    bits.GetUeGolomb();
    bits.GetUeGolomb();
    bits.Skip(1);
    if (!bits.GetOneBit()) return;
    int lists = chromaFormat == 3 ? 12 : 8;
    for (int i = 0; i < lists; ++i)
        if (bits.GetOneBit()) skipScalingList(bits, i < 6 ? 16 : 64);
}

bool skipPictureOrder(CBitsStream& bits) {
    constexpr unsigned kLongestCycle = 15;
    switch (bits.GetUeGolomb()) {
        case 0:
            bits.GetUeGolomb();
            return true;
        case 1: {
            bits.Skip(1);
            bits.GetSeGolomb();
            bits.GetSeGolomb();
            unsigned cycle = bits.GetUeGolomb();
            if (cycle > kLongestCycle) return false;
            while (cycle--) bits.GetSeGolomb();
            return true;
        }
        case 2:
            return true;
        default:
            return false;
    }
}

// From the usability information; 0 when it has no timing.
uint32_t readFrameRate(CBitsStream& bits) {
    if (bits.GetOneBit() && bits.GetBits(8) == 255) bits.Skip(32);  // aspect ratio
    if (bits.GetOneBit()) bits.Skip(1);                             // overscan
    if (bits.GetOneBit()) {                                         // video signal type
        bits.Skip(3 + 1);
        if (bits.GetOneBit()) bits.Skip(24);
    }
    if (bits.GetOneBit()) {  // chroma location
        bits.GetUeGolomb();
        bits.GetUeGolomb();
    }
    if (!bits.GetOneBit()) return 0;
    uint64_t unitsInTick = bits.GetBits(32), timeScale = bits.GetBits(32);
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
        frame.frameRate = info.frame_rate;
        frame.width = info.width;
        frame.height = info.height;
        frame.pictrueStructure = info.picture_structure;
    }
    if (frame.frameRate == 0) frame.frameRate = 25;
    return result;
}

int CH264ESParser::GetFrameSubType(const unsigned char* buf, unsigned len) {
    for (const Media::NalUnit& unit : Media::NalUnits({buf, len})) {
        if (!isSlice(unit.h264Type())) continue;
        CBitsStream bits;
        bits.Init(unit.bytes.data() + 1, static_cast<unsigned>(unit.bytes.size() - 1));
        bits.GetUeGolomb();
        return sliceKind(bits.GetUeGolomb());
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
    CBitsStream& bits = payload.bits;
    slice.first_mb_in_slice = bits.GetUeGolomb();
    slice.slice_type = bits.GetUeGolomb();
    slice.frame_type = static_cast<uint32_t>(sliceKind(slice.slice_type));
    bits.GetUeGolomb();  // picture parameter set
    slice.frame_num = bits.GetBits(m_log2_max_frame_num_minus4 + 4);
    slice.picture_structure = 3;
    if (!m_frame_mbs_only_flag && bits.GetOneBit()) slice.picture_structure = 1 + bits.GetOneBit();
    return 0;
}

int CH264ESParser::ParseSPS(const unsigned char* nal, unsigned size, h264SPS& sps) {
    sps = {};
    Payload payload(nal, size);
    CBitsStream& bits = payload.bits;
    unsigned profile = bits.GetBits(8);
    bits.Skip(8 + 8);    // constraints, level
    bits.GetUeGolomb();  // the set's number
    if (hasChromaFields(profile)) skipChromaFields(bits);
    m_log2_max_frame_num_minus4 = std::min(bits.GetUeGolomb(), 12U);
    if (!skipPictureOrder(bits)) return 0;
    bits.GetUeGolomb();  // reference frames
    bits.Skip(1);

    constexpr unsigned kMost = 4096;  // macroblocks; nothing real comes near
    unsigned columns = bits.GetUeGolomb(), rows = bits.GetUeGolomb();
    if (columns >= kMost || rows >= kMost) return 0;
    sps.width = (columns + 1) * 16;
    sps.height = (rows + 1) * 16;
    m_frame_mbs_only_flag = bits.GetOneBit();
    if (!m_frame_mbs_only_flag) {
        sps.height *= 2;
        sps.interlace = 1;
        bits.Skip(1);
    }
    bits.Skip(1);
    if (bits.GetOneBit())  // cropping
        for (int i = 0; i < 4; ++i) bits.GetUeGolomb();
    sps.framerate = bits.GetOneBit() ? readFrameRate(bits) : 0;
    if (sps.framerate == 0) sps.framerate = 25;
    return 0;
}

}  // namespace Norvale::Avsplit
