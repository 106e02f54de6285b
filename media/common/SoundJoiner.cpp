#include "media/common/SoundJoiner.h"

#include <algorithm>
#include <utility>

#include "media/common/Adts.h"
#include "media/common/MpegAudio.h"

namespace Norvale::Media {
namespace {

constexpr size_t kHeadSize = AdtsHeader::kSize;  // enough to read either kind
constexpr size_t kMostAac = 768;                 // bytes of a channel in a frame
constexpr size_t kMostHeld = 16 << 10;           // longer than two frames

// What stands in front of a frame.
struct Head {
    size_t size = 0;  // of the frame; 0 when none begins here
    uint32_t rate = 0, channels = 0;
    int64_t ticks = 0;  // how long it lasts

    Head(SoundKind kind, std::span<const uint8_t> at) {
        if (kind == SoundKind::MpegAudio) {
            const MpegAudioHead head(at);
            if (head.size) set(head.size, head.samples, head.rate, head.channels);
        } else if (at.size() >= kHeadSize && (readBe16(at.data()) & 0xFFF6) == 0xFFF0) {
            const AdtsHeader head = AdtsHeader::read(at.data());
            const uint32_t rateOf = kAacRates[head.rateIndex];
            const size_t channelsAtMost = head.channels ? head.channels + 1u : 8u;
            if (rateOf && head.frameLength > kHeadSize &&
                head.frameLength <= channelsAtMost * kMostAac)
                set(head.frameLength, 1024, rateOf, head.channels);
        }
    }

  private:
    void set(size_t bytes, uint32_t samples, uint32_t itsRate, uint32_t count) {
        size = bytes;
        rate = itsRate;
        channels = count;
        ticks = int64_t{samples} * kTicksPerSecond / rate;
    }
};

}  // namespace

// What a piece makes of the sound that waits.
struct SoundJoiner::Scan {
    std::vector<uint8_t> frames;
    size_t count = 0;               // of them
    bool isFirstOlder = false;      // than the piece
    std::span<const uint8_t> rest;  // from where on there is no whole frame
    bool isCut = false;             // a frame begins there
};

// Sound has such bytes as headers by chance. One is trusted at the beginning of a piece and behind
// a frame; elsewhere another one must follow where the frame ends.
SoundJoiner::Scan SoundJoiner::scan(SoundKind kind, std::span<const uint8_t> piece,
                                    bool beginsFrame) {
    Scan found;
    std::span<const uint8_t> left = m_rest;
    while (left.size() >= kHeadSize) {
        if (beginsFrame && left.size() == piece.size()) m_isInStep = true;
        const size_t size = Head(kind, left).size;
        const bool isOpen = size + (m_isInStep ? 0 : kHeadSize) > left.size();
        if (isOpen && (m_isInStep || !found.isCut)) {
            found.rest = left;
            found.isCut = true;
            if (m_isInStep) return found;
        }
        m_isInStep = size && !isOpen && (m_isInStep || Head(kind, left.subspan(size)).size);
        if (m_isInStep) {
            if (found.count++ == 0) found.isFirstOlder = left.size() > piece.size();
            found.frames.insert(found.frames.end(), left.begin(), left.begin() + ptrdiff_t(size));
            found.isCut = false;
        }
        left = left.subspan(m_isInStep ? size : 1);
    }
    if (found.isCut) {
        m_isInStep = false;
        return found;
    }
    for (; !left.empty() && left[0] != 0xFF; left = left.subspan(1)) m_isInStep = false;
    found.rest = left;  // the beginning of a header, perhaps
    found.isCut = !left.empty();
    return found;
}

JoinedSound SoundJoiner::join(SoundKind kind, std::span<const uint8_t> piece,
                              std::optional<int64_t> time) {
    const bool beginsFrame = Head(kind, piece).size;
    m_rest.insert(m_rest.end(), piece.begin(), piece.end());
    Scan found = scan(kind, piece, beginsFrame);

    if (m_source != kFramed && staysAsItIs(kind, found, beginsFrame)) {
        m_held.push_back(piece.size());
        const bool isUnclear = m_source == kUnknown && found.isCut;
        if (isUnclear && m_rest.size() < kMostHeld) return {};  // more sound will tell
        // Where the first piece begins in a frame, the next header may be a whole frame away.
        m_plain += m_rest.size();
        if (m_source == kUnknown && kind == SoundKind::Aac && m_plain > 2 * kMostAac)
            m_source = kPlain;
        return release(kind, time);
    }
    m_source = kFramed;
    m_held.clear();

    if (time && found.isFirstOlder) {
        const Head first(kind, found.frames);
        *time -= first.ticks;
        if (first.size == found.frames.size() && found.rest.empty()) time.reset();
    }
    m_rest = std::vector<uint8_t>(found.rest.begin(), found.rest.end());

    JoinedSound joined{std::move(found.frames), {}};
    for (std::span<const uint8_t> left = joined.bytes; !left.empty();) {
        const Head head(kind, left);
        const auto frame = left.first(std::min(head.size, left.size()));
        joined.frames.push_back({frame, head.rate, head.channels, time});
        if (time) *time += head.ticks;
        left = left.subspan(frame.size());
    }
    return joined;
}

bool SoundJoiner::staysAsItIs(SoundKind kind, const Scan& found, bool beginsFrame) {
    if (beginsFrame) {
        // Only AAC's headers tell a length, which may be wrong.
        const bool isWrong = found.count == 0 && kind == SoundKind::Aac;
        if (isWrong) m_source = kWrong;
        return isWrong;
    }
    // By chance plain sound looks like a frame with another one behind it, but not like two.
    return m_source == kPlain ? found.count < 2 : m_source == kUnknown && found.count == 0;
}

// The pieces that were held, as they came.
JoinedSound SoundJoiner::release(SoundKind kind, std::optional<int64_t> timeOfLast) {
    JoinedSound plain{std::exchange(m_rest, {}), {}};
    std::span<const uint8_t> left = plain.bytes;
    for (const size_t size : std::exchange(m_held, {})) {
        const Head head(kind, left.first(size));
        plain.frames.push_back({left.first(size), head.rate, head.channels, {}});
        left = left.subspan(size);
    }
    plain.frames.back().time = timeOfLast;
    return plain;
}

}  // namespace Norvale::Media
