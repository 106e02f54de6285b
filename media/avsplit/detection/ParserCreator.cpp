#include "media/avsplit/detection/ParserCreator.h"

#include <algorithm>
#include <bitset>
#include <utility>

#include "media/avsplit/Formats.h"
#include "media/avsplit/framework/LogicData.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

namespace {

// Some marks share a counter.
enum Counter { kDvr, kJvs, kH3c, kHb, kNvpt, kHengyi, kDali, kLvff, kPu8000, kStar, kMp4 };

struct RepeatedMark {
    uint32_t id;
    uint32_t mask;
    Counter counter;
    int weight;
    int limit;  // the count above this decides
    SP_STREAM_TYPE type;
};

constexpr RepeatedMark kRepeatedMarks[] = {
    {fourcc("moov"), 0xFFFFFFFF, kMp4, 1, 1, SP_STREAM_TYPE_MP4},
    {fourcc("ftyp"), 0xFFFFFFFF, kMp4, 1, 1, SP_STREAM_TYPE_MP4},
    {fourcc("mdat"), 0xFFFFFFFF, kMp4, 1, 1, SP_STREAM_TYPE_MP4},
    {0x000001F2, 0xFFFFFFFF, kHb, 1, 5, SP_STREAM_TYPE_HB},
    {fourcc("NVPT"), 0xFFFFFFFF, kNvpt, 1, 5, SP_STREAM_TYPE_NVPT},
    {0x57130000, 0xFFFFFFFF, kH3c, 1, 5, SP_STREAM_TYPE_H3C},
    {0x000001C7, 0xFFFFFFFF, kHengyi, 1, 5, SP_STREAM_TYPE_HENGYI},
    {fourcc("HHDV"), 0xFFFFFFFF, kHengyi, 5, 10, SP_STREAM_TYPE_HUANGHE},
    {0x55AAAA55, 0xFFFFFFFF, kDali, 1, 5, SP_STREAM_TYPE_DALI},
    {fourcc("lvf "), 0xFFFFFFFF, kLvff, 1, 1, SP_STREAM_TYPE_LVFF},
    {fourcc("LVFF"), 0xFFFFFFFF, kLvff, 1, 1, SP_STREAM_TYPE_LVFF},
    {fourcc("pu80"), 0xFFFFFFFF, kPu8000, 5, 10, SP_STREAM_TYPE_PU8000},
    {fourcc("STAR"), 0xFFFFFFFF, kStar, 5, 10, SP_STREAM_TYPE_STAR},
    {fourcc("FGGF"), 0xFFFFFFFF, kStar, 5, 9, SP_STREAM_TYPE_STAR},
    {fourcc("JVS\0"), 0xFFFFFF00, kJvs, 1, 5, SP_STREAM_TYPE_ZWSJ},
    {0x90000902, 0xFFFFFFFF, kDvr, 1, 4, SP_STREAM_TYPE_DVR},
    {0x10000902, 0xFFFFFFFF, kDvr, 1, 4, SP_STREAM_TYPE_DVR},
};

constexpr size_t kSmallestWindow = 4096;
// By then other formats have shown their marks, even if a raw stream's first picture has not ended.
constexpr size_t kLongEnough = 1 << 20;
constexpr uint32_t kPackHeader = 0x000001BA;
constexpr uint32_t kLastVideoCode = 0xB8;

bool isStartCode(uint32_t id) {
    return id >> 8 == 1;
}

// By which two bytes marks and start codes begin: most bytes begin none. Behind two zeros, which
// many data are full of, also by which two they end.
class Beginnings {
  public:
    Beginnings() {
        add(0, 0xFFFFFFFF);      // a run of zeros
        add(0x100, 0xFFFFFF00);  // start codes
        for (const Marker& marker : markers()) add(marker.id, marker.mask);
        for (const RepeatedMark& mark : kRepeatedMarks) add(mark.id, mark.mask);
    }
    bool has(const uint8_t* at) const {
        const uint16_t pair = Media::readBe16(at);
        return m_pairs[pair] && (pair != 0 || m_behindZeros[Media::readBe16(at + 2)]);
    }

  private:
    using Pairs = std::bitset<65536>;

    void add(uint32_t id, uint32_t mask) {
        addPairs(m_pairs, id >> 16, mask >> 16);
        if (id >> 16 == 0) addPairs(m_behindZeros, id, mask);
    }
    static void addPairs(Pairs& pairs, uint32_t id, uint32_t mask) {
        for (uint32_t pair = 0; pair < pairs.size(); ++pair)
            if (((pair ^ id) & mask & 0xFFFF) == 0) pairs.set(pair);
    }

    Pairs m_pairs, m_behindZeros;
};

}  // namespace

int CParserCreator::GetAnalyType(CLogicData* window) {
    // Recordings may begin with gigabytes of zeros, which say nothing.
    const int begin = m_scanned ? 0 : behindLeadingZeros(*window);
    const size_t size = static_cast<size_t>(window->Size() - begin);
    if (m_scanned + size < kSmallestWindow || (size < kSmallestWindow && !window->AtEnd())) {
        window->SetCurParseIndex(begin);
        return SP_STREAM_TYPE_UNKNOWN;
    }
    const unsigned char* data = window->GetData(begin, static_cast<int>(size));
    if (!data) return SP_STREAM_TYPE_UNKNOWN;
    const bool mayWait = !window->AtEnd() && m_scanned + size <= kLongEnough;
    const auto keepFrom = [&](size_t at) {
        window->SetCurParseIndex(begin + static_cast<int>(at));
        m_scanned += at;
    };

    static const Beginnings kBeginnings;
    for (size_t at = 0; at + 4 <= size; ++at) {
        if (!kBeginnings.has(data + at)) continue;
        const uint32_t id = Media::readBe32(data + at);
        if (id == 0) {
            at += Media::countZeros({data + at, size - at}) - 4;
            continue;
        }
        int type = JudgeType({data, size}, id, at);
        if (type == kNotYet) {
            const bool isInPack = m_psCount;  // where any mark may stand by chance
            if (mayWait && !isInPack) {
                keepFrom(at);
                return SP_STREAM_TYPE_UNKNOWN;
            }
            type = SP_STREAM_TYPE_UNKNOWN;
        }
        if (!type && m_scanned + at >= kLongEnough) type = m_rawVote.opening();
        if (!type) continue;
        window->SetCurParseIndex(begin + static_cast<int>(at));
        return type;
    }
    keepFrom(size - std::min<size_t>(size, 3));  // a mark may lie across the blocks
    return JudgeRawType(mayWait);
}

// What the start codes say that nothing else has claimed.
int CParserCreator::JudgeRawType(bool mayWait) const {
    if (m_psCount)
        return SP_STREAM_TYPE_UNKNOWN;  // the pictures lie in packs, more of which will come
    const int type = m_rawVote.result();
    if (!type) return mayWait ? int{SP_STREAM_TYPE_UNKNOWN} : m_rawVote.opening();
    // Recorders put raw video between their marks, of which more must come.
    const bool isMarked = std::ranges::any_of(m_counts, [](int count) { return count > 0; });
    const bool isMpeg4Marked = m_counts[kNvpt] > 1 || m_counts[kHb] > 1;
    if (isMarked && mayWait) return SP_STREAM_TYPE_UNKNOWN;
    return type == SP_STREAM_TYPE_MPEG4 && isMpeg4Marked ? int{SP_STREAM_TYPE_UNKNOWN} : type;
}

int CParserCreator::JudgeType(Window window, uint32_t id, size_t at) {
    if (isStartCode(id) && isMpeg2Slice(id)) return SP_STREAM_TYPE_UNKNOWN;
    // Picture data may hold any mark but the start codes that no raw stream has, and the name of a
    // recorder whose frames begin like MPEG-2 video.
    const bool isNoPicture =
        (isStartCode(id) && (id & 0xFF) > kLastVideoCode) || id == fourcc("LAUN");
    const bool isPictureData = m_rawVote.opening() && !isNoPicture;
    int type = isPictureData ? int{SP_STREAM_TYPE_UNKNOWN} : ReJudgeType(window, id, at);
    if (!type && isStartCode(id)) {
        bool beginsStream = m_scanned + at <= 1 && window[0] == 0;
        m_rawVote.add(static_cast<uint8_t>(id), beginsStream);
    }
    return type;
}

// Whether a start code numbers a slice of an MPEG-2 picture, from the second one on. Among these
// numbers are the marks of other formats.
bool CParserCreator::isMpeg2Slice(uint32_t id) {
    uint32_t last = std::exchange(m_lastStartCode, id);
    bool first = id == 0x101 && (last == 0x100 || last == 0x1B5 || last == 0x1B2);
    m_inSlices = first || (m_inSlices && (id == last || id == last + 1));
    return m_inSlices && !first;
}

int CParserCreator::ReJudgeType(Window window, uint32_t id, size_t at) {
    if (id == kPackHeader) return checkPS(window, at, m_psCount);
    for (const Marker& marker : markers())
        if ((id & marker.mask) == marker.id) return marker.test(window, at);
    return countMark(id);
}

int CParserCreator::countMark(uint32_t id) {
    for (const RepeatedMark& mark : kRepeatedMarks) {
        if ((id & mark.mask) != mark.id) continue;
        int& count = m_counts[mark.counter];
        count += mark.weight;
        return count > mark.limit ? mark.type : 0;
    }
    return 0;
}

namespace {

std::unique_ptr<IStreamAnalyzer> findAnalyzer(CLogicData& window) {
    const int type = CParserCreator().GetAnalyType(&window);
    // Only recordings that begin with sound ask, and they know that already.
    if (type == SP_STREAM_TYPE_AUDIO) return nullptr;
    return CParserCreator::CreateStreamAnalyzer(static_cast<unsigned>(type));
}

}  // namespace

std::unique_ptr<IStreamAnalyzer> CParserCreator::CreateStreamAnalyzer(unsigned type) {
    const Format* format = findFormat(static_cast<int>(type));
    return format && format->make.stream ? format->make.stream(findAnalyzer) : nullptr;
}

std::unique_ptr<IFileAnalyzer> CParserCreator::CreateFileAnalyzer(unsigned type) {
    const Format* format = findFormat(static_cast<int>(type));
    return format && format->make.file ? format->make.file(findAnalyzer) : nullptr;
}

}  // namespace Norvale::Avsplit
