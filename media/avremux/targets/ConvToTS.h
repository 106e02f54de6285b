#pragma once

#include "media/avremux/audio/AudioToMpeg2.h"
#include "media/avremux/targets/MuxConv.h"
#include "media/common/TsMuxer.h"

namespace Norvale::Avremux {

// Transport streams.
class CConvToTS final : public MuxConv {
  public:
    explicit CConvToTS(IOutput& output) : MuxConv(Avpack::SG_STREAM_TYPE_TS, output) {}

  protected:
    size_t addPicture(const SGFrameInfo& frame, Media::PictureStep step) override;
    size_t addSound(const SGFrameInfo& frame, Time time) override;
    uint64_t pictureTime() const override { return static_cast<uint64_t>(m_muxer.time()); }
    size_t addLastSound() override;

  private:
    size_t write(std::span<const uint8_t> sound);

    Media::TsMuxer m_muxer{Media::kTsConverter};
    CAudioToMpeg2 m_audioToMpeg2;
};

}  // namespace Norvale::Avremux
