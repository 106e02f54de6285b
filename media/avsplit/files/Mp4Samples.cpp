#include <algorithm>

#include "media/avsplit/files/Mp4Boxes.h"
#include "media/avsplit/files/Mp4Movie.h"

namespace Norvale::Avsplit::Mp4 {
namespace {

using Media::fourcc;

constexpr uint64_t kMostSampleBytes = 1 << 30;
constexpr uint32_t kShortestFrame = 4;

// The sizes of a track's samples: one for all, or one for each.
class Sizes {
  public:
    explicit Sizes(Bytes stsz, int64_t fileSize)
        : m_common(number32(stsz, 4)), m_each(m_common ? Bytes{} : stsz, 8, 4) {
        m_count = m_common ? std::min<uint64_t>(number32(stsz, 8),
                                                static_cast<uint64_t>(fileSize) / m_common)
                           : m_each.size();
    }
    size_t count() const { return m_count; }
    bool isConstant() const { return m_common != 0; }
    uint32_t get(size_t i) const { return m_common ? m_common : m_each.get(i); }

  private:
    uint32_t m_common;
    Table m_each;
    size_t m_count;
};

// Gives the pictures a second at one sample after the other.
class Rates {
  public:
    Rates(Bytes stts, uint32_t timeScale) : m_durations(stts, 4, 8), m_timeScale(timeScale) {}

    int32_t next() {
        while (m_left == 0 && m_entry < m_durations.size()) {
            m_left = m_durations.get(m_entry);
            m_rate = rateOf(m_durations.get(m_entry++, 4));
        }
        if (m_left) --m_left;
        return m_rate;
    }
    // Each sample lasts one tick: it is a single value of uncompressed sound.
    bool areTicks() const { return m_durations.size() == 1 && m_durations.get(0, 4) == 1; }

  private:
    int32_t rateOf(uint64_t duration) const {
        if (duration == 0) return 25;
        const uint64_t rate = (2 * uint64_t{m_timeScale} + duration) / (2 * duration);
        return static_cast<int32_t>(std::min<uint64_t>(rate, INT32_MAX));
    }

    Table m_durations;
    uint64_t m_timeScale;
    size_t m_entry = 0;
    uint32_t m_left = 0;
    int32_t m_rate = 0;
};

// The places of the chunks, each of which holds several samples.
class Chunks {
  public:
    explicit Chunks(Bytes stbl)
        : m_offsets32(findBox(stbl, fourcc("stco")), 4, 4),
          m_offsets64(findBox(stbl, fourcc("co64")), 4, 8),
          m_runs(findBox(stbl, fourcc("stsc")), 4, 12) {}

    size_t count() const {
        return m_runs.size() ? std::max(m_offsets32.size(), m_offsets64.size()) : 0;
    }
    uint64_t offset(size_t i) const {
        return m_offsets64.size() ? m_offsets64.get64(i) : m_offsets32.get(i);
    }
    // How many samples the chunk has; to be asked for one after the other.
    uint32_t samples(size_t i) {
        while (m_run + 1 < m_runs.size() && m_runs.get(m_run + 1) <= i + 1) ++m_run;
        return m_runs.get(m_run, 4);
    }

  private:
    Table m_offsets32, m_offsets64, m_runs;
    size_t m_run = 0;
};

// Which samples are key frames. Without a list all are; an empty one tells of none.
std::vector<bool> findKeys(Bytes stbl, size_t count) {
    const Bytes stss = findBox(stbl, fourcc("stss"));
    std::vector<bool> isKey(count, stss.empty());
    const Table numbers(stss, 4, 4);
    for (size_t i = 0; i < numbers.size(); ++i)
        if (size_t number = numbers.get(i); number >= 1 && number <= count)
            isKey[number - 1] = true;
    return isKey;
}

}  // namespace

void addSamples(Bytes stbl, uint32_t timeScale, int64_t fileSize, Movie& movie) {
    const Sizes sizes(findBox(stbl, fourcc("stsz")), fileSize);
    Rates rates(findBox(stbl, fourcc("stts")), timeScale);
    Chunks chunks(stbl);
    if (sizes.count() == 0) return;
    const bool isVideo = movie.tracks.back().isVideo();
    const std::vector<bool> isKey = findKeys(stbl, isVideo ? sizes.count() : 0);
    // An entry for each value of uncompressed sound would take hundreds of times their own room.
    const bool areValues = sizes.get(0) < kShortestFrame || (!isVideo && rates.areTicks());
    const bool byChunk = sizes.isConstant() && areValues;
    int32_t number = 0;

    auto add = [&](uint64_t offset, uint64_t size, bool key) {
        ++number;
        const int32_t rate = isVideo ? rates.next() : 0;
        if (offset == 0 || size == 0) return;
        const auto end = static_cast<uint64_t>(fileSize);
        const bool isInFile = offset <= end && size <= end - offset && size <= kMostSampleBytes;
        if (!isInFile || size > end - static_cast<uint64_t>(movie.sampleBytes)) {
            movie.isWhole = false;
            return;
        }
        movie.sampleBytes += static_cast<int64_t>(size);
        movie.samples.push_back({static_cast<int64_t>(offset), static_cast<int32_t>(size), number,
                                 rate, static_cast<uint16_t>(movie.tracks.size() - 1), key});
    };
    size_t next = 0;
    for (size_t chunk = 0; chunk < chunks.count() && next < sizes.count(); ++chunk) {
        uint64_t offset = chunks.offset(chunk);
        const size_t end = next + std::min<size_t>(chunks.samples(chunk), sizes.count() - next);
        const size_t step = byChunk ? end - next : 1;
        for (; next < end; next += step) {
            const uint64_t size = uint64_t{sizes.get(next)} * step;
            add(offset, size, isVideo && isKey[next]);
            if (offset) offset += size;  // 0: the chunk isn't there
        }
    }
}

}  // namespace Norvale::Avsplit::Mp4
