#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Norvale::Media {

// Sound whose frames tell their length in front.
enum class SoundKind { Aac, MpegAudio };

struct SoundFrame {
    std::span<const uint8_t> bytes;
    uint32_t rate = 0, channels = 0;  // 0: it has no header that tells
    std::optional<int64_t> time;      // in 90 kHz ticks
};

// Whole frames, which follow one another in `bytes`.
struct JoinedSound {
    std::vector<uint8_t> bytes;
    std::vector<SoundFrame> frames;
};

// Makes whole frames of sound that comes several frames at once, or cut anywhere, as MPEG streams
// hold it. What is damaged between frames is left out.
class SoundJoiner {
  public:
    // What is known of the source. Where the headers are missing, or tell a wrong length, each
    // piece counts as a frame and stays as it is.
    enum Source { kUnknown, kPlain, kWrong, kFramed };
    explicit SoundJoiner(Source source = kUnknown) : m_source(source) {}

    // The frames that are whole now. A piece has the time of the first frame that begins in it.
    JoinedSound join(SoundKind kind, std::span<const uint8_t> piece,
                     std::optional<int64_t> time = {});

  private:
    struct Scan;
    Scan scan(SoundKind kind, std::span<const uint8_t> piece, bool beginsFrame);
    bool staysAsItIs(SoundKind kind, const Scan& found, bool beginsFrame);
    JoinedSound release(SoundKind kind, std::optional<int64_t> timeOfLast);

    Source m_source;
    std::vector<uint8_t> m_rest;  // no whole frame yet
    bool m_isInStep = false;      // it begins where a frame ended
    std::vector<size_t> m_held;   // the sizes of its pieces, which may be plain frames
    size_t m_plain = 0;           // bytes that stayed as they were
};

}  // namespace Norvale::Media
