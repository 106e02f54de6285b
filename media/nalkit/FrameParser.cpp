#include "media/nalkit/FrameParser.h"

#include <bit>
#include <cstdio>

#include "media/common/Annexb.h"
#include "media/common/Bytes.h"
#include "media/nalkit/Errors.h"
#include "media/nalkit/NalDecoder.h"

namespace Norvale::Nalkit {
namespace {

constexpr size_t kStartCode = 3;

// Start codes of four bytes that follow one another directly have empty units between them.
// Returns where the header of the first other unit stands.
size_t skipEmptyUnits(std::span<const uint8_t> stream, size_t header) {
    auto startCodeAt = [&](size_t at) {
        return at + 4 < stream.size() && Media::readBe32(&stream[at]) == 1;
    };
    if (stream[header] == 0 && startCodeAt(header + 1)) ++header;
    while (startCodeAt(header)) header += 4;
    return header;
}

// Drops the zeros behind a payload. The last bit that is set marks the end of its content.
uint64_t trimPayload(std::span<const uint8_t>& payload) {
    while (!payload.empty() && payload.back() == 0) payload = payload.first(payload.size() - 1);
    if (payload.empty()) return 0;
    return uint64_t{payload.size()} * 8 - 1 -
           static_cast<unsigned>(std::countr_zero(payload.back()));
}

int storeCopy(ParameterSetCopy& copy, int kind, std::span<const uint8_t> payload,
              uint64_t bitCount) {
    copy.length = 0;
    const size_t length = static_cast<size_t>((bitCount + 7) / 8);
    if (length > ParameterSetCopy::kUsualSize)
        std::printf("WARNING: ps(%d) length is greater than %zu bytes\n", kind, length);
    if (!copy.storage.reserve(length)) {
        std::printf("ERROR: get ps(%d) fail\n", kind);
        return kCopyFailed;
    }
    Media::writeBytes(copy.storage.data(), payload.data(), length);
    copy.length = static_cast<int32_t>(length);
    return 0;
}

}  // namespace

int FrameParser::parse(size_t& length) {
    length = 0;
    m_context.firstField.reset();
    for (;;) {
        const size_t next = Media::findStartCode(m_stream, m_offset);
        if (next + kStartCode >= m_stream.size()) {
            if (m_stream.size() > kStartCode)
                m_offset = std::max(m_offset, m_stream.size() - kStartCode);
            break;
        }
        m_offset = next;
        if (beginsNextFrame(next)) break;
        if (int result = readUnit()) return result;
    }
    length = m_offset;
    return 0;
}

bool FrameParser::beginsNextFrame(size_t offset) {
    const int type = m_stream[offset + kStartCode] & 31;
    if (type == kNalSequenceSet || type == kNalPictureSet || type == kNalDelimiter) {
        if (m_sawSlice) std::printf("nal_unit_type (%d) should precede the VCL NAL\n", type);
        return m_sawSlice;
    }
    if (type != kNalSlice && type != kNalPartitionA && type != kNalIdrSlice) return false;
    if (!m_sawSlice) {
        m_sawSlice = true;
        return false;
    }
    // The top bit is set where the slice begins with the picture's first macroblock.
    const size_t payload = offset + kStartCode + 1;
    if (payload >= m_stream.size() || !(m_stream[payload] & 0x80)) return false;
    if (m_context.slice.pictureStructure == kTopField) {
        m_context.firstField = m_context.slice;
        return false;
    }
    if (m_context.slice.pictureStructure == kFrame)
        std::puts("Unexpected more data in current frame");
    return true;
}

int FrameParser::readUnit() {
    const size_t header = skipEmptyUnits(m_stream, m_offset + kStartCode);
    std::optional<NalUnit> unit =
        NV_H264_Parser_decode_nal(m_stream.subspan(header), m_context.work);
    if (!unit) {
        std::puts("Parse Nal fail");
        return kBadUnit;
    }
    const bool idr = unit->nal_unit_type == kNalIdrSlice;
    m_sawIdr |= idr;
    if (m_sawIdr && unit->nal_unit_type == kNalSlice &&
        m_context.slice.pictureStructure == kFrame) {
        std::puts("Frame containing both idr and non-idr");
        return kMixedPicture;
    }
    const uint64_t bitCount = trimPayload(unit->payload);
    m_offset = header + unit->consumed;

    switch (unit->nal_unit_type) {
        case kNalSlice:
        case kNalIdrSlice: {
            if (!m_context.sequenceSetAccepted) return kNothingToRead;
            Media::BitReader bits(unit->payload);
            int result = readSliceHeader(m_context, bits, idr, unit->nal_ref_idc);
            if (result != 0) std::puts("Parse slice header fail");
            return result;
        }
        case kNalSequenceSet:
            return readSequenceSet(unit->payload, bitCount);
        case kNalPictureSet:
            return readPictureSet(unit->payload, bitCount);
        default:
            return 0;
    }
}

int FrameParser::readSequenceSet(std::span<const uint8_t> payload, uint64_t bitCount) {
    Media::BitReader bits(payload);
    int result = H264_Parser_parse_sps(m_context, bits);
    if (result < 0 || !m_context.activeSequenceSet.valid) {
        std::puts("Parse sps fail");
        return result;
    }
    if (result == kSetRefused) return 0;  // the stream may go on with the sets that it has
    m_sawSequenceSet = true;
    m_context.sequenceSetAccepted = true;
    return storeCopy(m_context.sequenceSetCopy, 0, payload, bitCount);
}

int FrameParser::readPictureSet(std::span<const uint8_t> payload, uint64_t bitCount) {
    Media::BitReader bits(payload);
    int result = H264_Parser_parse_pps(m_context, bits, bitCount);
    if (result < 0) {
        std::puts("Parse pps fail");
        return result;
    }
    if (result == kSetRefused) return 0;
    return storeCopy(m_context.pictureSetCopy, 1, payload, bitCount);
}

}  // namespace Norvale::Nalkit
