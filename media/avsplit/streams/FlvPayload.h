#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "media/common/Adts.h"
#include "media/common/LinkedBuffer.h"

namespace Norvale::Avsplit {

// What stands in front of each tag's data, and what the data has in front of the frame.
inline constexpr int kFlvTagHead = 11;
inline constexpr int kFlvDataHead = 1;  // flags
inline constexpr int kFlvAacHead = 2;   // and the packet type
inline constexpr int kFlvAvcHead = 5;   // and the composition time

// Makes the frames of an FLV stream complete: the stream tells what a decoder must know in tags of
// its own, which hold until the next such tag. A copy keeps what held at its time, and is cheap.
// The frames are copies in the buffer given; std::bad_alloc when memory runs out.
class FlvPayload {
  public:
    void SetAvcConfig(std::span<const uint8_t> record);
    void SetAacConfig(const Media::AacConfig& config) { m_aacConfig = config; }
    const Media::AacConfig& AacConfig() const { return m_aacConfig; }
    // Whether frames are completed in the same way.
    bool operator==(const FlvPayload&) const = default;

    // Length-prefixed units with start codes; key frames with the parameter sets in front.
    std::span<uint8_t> Picture(std::span<const uint8_t> units, bool isKey,
                               Media::LinkedBuffer& copies) const;
    // A raw AAC frame behind an ADTS header.
    std::span<uint8_t> AacFrame(std::span<const uint8_t> raw, Media::LinkedBuffer& copies) const;

  private:
    // The same object until they change; null before the first ones.
    std::shared_ptr<const std::vector<uint8_t>> m_parameterSets;
    Media::AacConfig m_aacConfig{};
};

}  // namespace Norvale::Avsplit
