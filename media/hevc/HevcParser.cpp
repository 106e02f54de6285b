#include "media/hevc/HevcParser.h"

#include <algorithm>
#include <array>
#include <bit>
#include <new>
#include <vector>

#include "media/common/Annexb.h"
#include "media/common/BitReader.h"
#include "media/hevc/ParameterSets.h"

namespace Norvale::Hevc {
namespace {

enum UnitType {
    kLastTrailing = 9,
    kFirstRandomAccess = 16,
    kLastPicture = 21,
    kLastReservedRandomAccess = 23,
    kSequenceSetUnit = 33,
    kPictureSetUnit = 34,
};

constexpr int kUnreadable = -1;

constexpr size_t kUnitHeader = 2;
constexpr size_t kSliceHeaderBytes = 64;  // far more than the fields that are read

bool isPicture(int type) {
    return type <= kLastTrailing || (type >= kFirstRandomAccess && type <= kLastPicture);
}

int layerOf(const Media::NalUnit& unit) {
    return (unit.bytes[0] & 1) << 5 | unit.bytes[1] >> 3;
}

void describe(const SequenceSet& set, T_NVPS_FRAME_INFO& frame) {
    frame.PicWidth = static_cast<int32_t>(set.width);
    frame.PicHeight = static_cast<int32_t>(set.height);
    uint64_t units = set.unitsInTick;
    uint64_t rate = units ? (set.timeScale + units / 2) / units : 0;
    frame.Frame_rate = rate <= INT32_MAX ? static_cast<int32_t>(rate) : 0;
}

}  // namespace

// The parameter sets of one stream, and the reading of its pictures by them.
class Parser {
  public:
    int parse(std::span<const uint8_t> bytes, T_NVPS_FRAME_INFO& frame) {
        frame = {0, 0, kUnreadable, 0};
        for (const Media::NalUnit& unit : Media::NalUnits(bytes)) {
            // Other layers hold further views of the same picture.
            if (unit.bytes.size() <= kUnitHeader || layerOf(unit) != 0) continue;
            const int type = unit.h265Type();
            std::span<const uint8_t> payload = unit.bytes.subspan(kUnitHeader);
            if (isPicture(type)) {
                const bool startsPicture = payload[0] & 0x80;
                if (startsPicture && frame.Frame_type != kUnreadable) break;
                readSlice(type, payload, frame);
            } else if (type == kSequenceSetUnit || type == kPictureSetUnit) {
                keepParameterSet(type, payload);
            }
        }
        if (frame.Frame_type != kUnreadable) return 0;
        if (m_latest) describe(*m_latest, frame);
        return -1;
    }

  private:
    void keepParameterSet(int type, std::span<const uint8_t> payload) {
        Media::unescapePayload(payload, m_payload);
        if (type == kPictureSetUnit) {
            if (auto set = readPictureSet(m_payload)) m_pictureSets[set->id] = set;
        } else if (auto set = readSequenceSet(m_payload)) {
            m_latest = m_sequenceSets[set->id] = set;
        }
    }

    // A picture takes its size from its first slice. Slices number their kinds as frames do, B
    // below P below I, and a picture is of the lowest among them.
    void readSlice(int type, std::span<const uint8_t> payload, T_NVPS_FRAME_INFO& frame) {
        Media::unescapePayload(payload.first(std::min(payload.size(), kSliceHeaderBytes)),
                               m_payload);
        Media::BitReader bits(m_payload);
        const bool first = bits.flag();
        if (type >= kFirstRandomAccess && type <= kLastReservedRandomAccess) bits.skip(1);
        const uint32_t id = bits.ue();
        if (id >= kPictureSets || !m_pictureSets[id]) return;
        const PictureSet& picture = *m_pictureSets[id];
        const auto& sequence = m_sequenceSets[picture.sequenceId];
        if (!sequence) return;

        if (!first) {
            if (picture.dependentSlices && bits.flag()) return;  // of the kind before it
            bits.skip(std::bit_width(sequence->codingBlocks - 1));
        }
        bits.skip(picture.extraSliceBits);
        const uint32_t kind = bits.ue();
        if (kind > 2 || bits.position() > bits.size()) return;
        if (frame.Frame_type == kUnreadable) {
            describe(*sequence, frame);
            frame.Frame_type = static_cast<int32_t>(kind);
        }
        frame.Frame_type = std::min(frame.Frame_type, static_cast<int32_t>(kind));
    }

    std::array<std::optional<SequenceSet>, kSequenceSets> m_sequenceSets;
    std::array<std::optional<PictureSet>, kPictureSets> m_pictureSets;
    std::optional<SequenceSet> m_latest;
    std::vector<uint8_t> m_payload;  // of the unit that is read
};

}  // namespace Norvale::Hevc

using Norvale::Hevc::Parser;

void* HevcParserOpen() {
    return new (std::nothrow) Parser;
}

int HevcParserOneFrame(void* handle, const T_NVPS_INPUT_PARAM* input, T_NVPS_FRAME_INFO* frame) {
    if (!handle || !input || !input->pStreamBuf || !frame) return -1;
    try {
        return static_cast<Parser*>(handle)->parse({input->pStreamBuf, input->nStreamBufSize},
                                                   *frame);
    } catch (const std::bad_alloc&) {
        return -1;
    }
}

void HevcParserClose(void* handle) {
    delete static_cast<Parser*>(handle);
}
