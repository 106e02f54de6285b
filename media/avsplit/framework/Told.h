#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <optional>

#include "media/avsplit/include/avsplit.h"
#include "media/common/StreamClocks.h"

namespace Norvale::Avsplit {

// What a source tells of a frame that its public record has no place for.
struct Told {
    // In 90 kHz ticks of the source's own clock, as if that never wrapped. Many formats have only
    // `shown` (or heard), and AVI has only `decoded` for pictures.
    std::optional<int64_t> shown;
    std::optional<int64_t> decoded;
    std::optional<int64_t> displayPlace;     // grows as pictures are shown; few formats tell it
    bool sharesPacket = false;               // with a picture in front of it, which has its time
    std::optional<Media::PictureRate> rate;  // by the headers; none where these don't tell
    bool isEncrypted = false;                // what the frame holds can't be read

    Told() = default;
    // As far as the record knows. Not all formats have milliseconds there.
    explicit Told(const SP_FRAME_INFO& frame)
        : rate(frame.rateValue && frame.rateDenominator
                   ? Media::PictureRate(frame.rateValue, frame.rateDenominator)
                   : Media::PictureRate(static_cast<uint32_t>(frame.frameRate))),
          isEncrypted(frame.nEncryptType && frame.nEncryptLen) {
        constexpr int kInMilliseconds[] = {SP_STREAM_TYPE_RTP,  SP_STREAM_TYPE_RM,
                                           SP_STREAM_TYPE_NVPS, SP_STREAM_TYPE_HIK_PS,
                                           SP_STREAM_TYPE_STAR, SP_STREAM_TYPE_NVSTD};
        const bool isTold = frame.timeStamp || frame.frameType == SP_FRAME_TYPE_VIDEO;
        if (isTold && std::ranges::count(kInMilliseconds, frame.streamType))
            shown = int64_t{static_cast<uint32_t>(frame.timeStamp)} * 90;
    }
};

// A clock of so many bits, carried on as if it never wrapped. The streams of a source share it.
template <int bits>
class EndlessClock {
  public:
    // The moment nearest to the last one that has these bits.
    int64_t next(uint64_t told) {
        constexpr int kUnused = 64 - bits;
        const uint64_t step = told - static_cast<uint64_t>(m_last);
        return m_last += static_cast<int64_t>(step << kUnused) >> kUnused;
    }
    // So much has passed, by another clock.
    void pass(int64_t time) { m_last += time; }

  private:
    int64_t m_last = 0;
};

}  // namespace Norvale::Avsplit
