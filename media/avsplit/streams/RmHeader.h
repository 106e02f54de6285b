#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Norvale::Avsplit {

// What the headers of a RealMedia file say of its streams.
struct RmHeader {
    int videoEncodeType = 0;
    int width = 0;
    int height = 0;
    int frameRate = 0;

    int audioEncodeType = 0;
    int sampleRate = 0;
    int sampleDepth = 0;
    int channels = 0;
    std::vector<uint8_t> audioExtraData;  // for the decoder

    // Adds what a media properties chunk says, whole from its identifier on.
    void ReadMediaProperties(std::span<const uint8_t> chunk);

  private:
    void ReadVideo(std::span<const uint8_t> description);
    void ReadAudio(std::span<const uint8_t> description);
};

}  // namespace Norvale::Avsplit
