#pragma once

#include "media/avremux/audio/AudioToG711A.h"
#include "media/avremux/audio/AudioToMpeg2.h"
#include "media/avremux/targets/MuxConv.h"
#include "media/common/PsWriter.h"
#include "media/common/ZediPs.h"

// Program streams in the layouts that receivers know.
namespace Norvale::Avremux {

// The standard one, with sound in MPEG audio layer II.
class CStdPSPackaging final : public MuxConv {
  public:
    explicit CStdPSPackaging(IOutput& output) : MuxConv(Avpack::SG_STREAM_TYPE_PS, output) {}

  protected:
    size_t addPicture(const SGFrameInfo& frame, Media::PictureStep step) override;
    size_t addSound(const SGFrameInfo& frame, Time time) override;
    uint64_t pictureTime() const override { return m_writer.time(); }
    size_t addLastSound() override;

  private:
    size_t write(std::span<const uint8_t> sound);

    Media::PsWriter m_writer{Media::kPsConverter};
    CAudioToMpeg2 m_audioToMpeg2;
};

// Padded to whole words, with sound as it comes if the map can name it.
class CGDPSPackaging final : public MuxConv {
  public:
    explicit CGDPSPackaging(IOutput& output) : MuxConv(Avpack::SG_STREAM_TYPE_PS, output) {}

  protected:
    size_t addPicture(const SGFrameInfo& frame, Media::PictureStep step) override;
    size_t addSound(const SGFrameInfo& frame, Time time) override;
    uint64_t pictureTime() const override { return m_writer.time(); }

  private:
    Media::PsWriter m_writer{Media::kPsGd};
    uint64_t m_nAudioPts = Media::kPsGd.pts;
    Media::Ps::Map m_map{.audioType = Media::Ps::kG711A};  // the last one
    CAudioToG711A m_audioToG711a;
};

// The ZEDI layout, with sound likewise.
class CGAYSPackaging final : public MuxConv {
  public:
    explicit CGAYSPackaging(IOutput& output) : MuxConv(Avpack::SG_STREAM_TYPE_GAYSPS, output) {}

  protected:
    size_t addPicture(const SGFrameInfo& frame, Media::PictureStep step) override;
    size_t addSound(const SGFrameInfo& frame, Time time) override;
    uint64_t pictureTime() const override { return m_writer.time(); }

  private:
    Media::ZediPs m_writer;
    CAudioToG711A m_audioToG711a;
};

}  // namespace Norvale::Avremux
