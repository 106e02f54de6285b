#pragma once

#include <array>
#include <optional>
#include <vector>

#include "media/avpack/core/Package.h"
#include "media/common/AsfFormat.h"

namespace Norvale::Avpack {

// What an ASF file says of itself and its streams, of which 1 is the video and 2 the sound. It
// always takes the same room, so that a file's header can be written once more at the end.
class AsfHeader {
  public:
    static constexpr size_t kSize = 818;
    static constexpr size_t kMaxConfig = 64;

    // `config` is the decoder configuration that was cut from the first key frame. What is sent as
    // a stream doesn't know its size and times.
    AsfHeader(const SGFrameInfo& firstKeyFrame, std::span<const uint8_t> config, bool isStream);

    std::span<const uint8_t> config() const { return m_config; }
    std::array<uint8_t, kSize> write() const;

    Media::Asf_File_Properties file;
    Media::Asf_Data_Object data;
    std::optional<Media::Avi_WaveFormat> audio;

  private:
    std::vector<uint8_t> m_config;
    Media::Asf_Video_Media m_video;
    uint64_t m_frameTime;
};

// The file's own id. All files have the same one.
inline constexpr Media::Guid kAsfFileId = {
    0xDF608C92, 0x71EA, 0x43FE, {0x81, 0x04, 0x22, 0x51, 0xD3, 0x94, 0xF3, 0x9D}};

}  // namespace Norvale::Avpack
