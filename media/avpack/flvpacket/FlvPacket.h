#pragma once

#include "media/avpack/core/Package.h"
#include "media/avpack/core/WorkBuffer.h"
#include "media/avpack/flvpacket/FlvTags.h"

namespace Norvale::Avpack {

// Writes H.264 and linear PCM as FLV: a file, whose front is written once more at the end, or a
// stream, which is never revised. The first key frame begins it; what comes before, and other
// encodings, are dropped. Unless the source tells times, pictures follow one another at the frame
// rate of the first one, and sound at its byte rate from the last picture on.
class CFlvPacket final : public CPackage {
  public:
    CFlvPacket(unsigned type, const SGCreateParam* param);

    int Init() override;
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo*, unsigned) override { return SG_ERR_NOERR; }
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;

  private:
    struct File {
        Flv::MetaData m_metaData;       // has video since the first key frame
        bool hasParameterSets = false;  // else those of the first one were lost
        Media::PictureRate rate;
        uint32_t m_nVTimeStamp = 0;  // ms, of the last picture
        uint32_t m_nVDelay = 0;      // how much later it is shown
        uint32_t m_nVEnd = 0;        // when it makes room for the next one
        uint64_t m_nVFrameNum = 0;
        uint32_t m_nATimeStamp = 0;  // ms, of the last sound
        uint64_t m_nASamples = 0;    // of each channel, since the last picture
        Media::SoundClock m_soundClock;
        Media::Steps m_soundSteps;

        void addPicture(std::optional<int64_t> sourceTime, int64_t delay);
        uint32_t timeOfSound(const SGFrameInfo& sound, std::optional<int64_t> sourceTime);
    };

    bool isStream() const { return m_nType == SG_STREAM_TYPE_STREAM_FLV; }
    int InputVideoData(const SGFrameInfo& frame);
    int InputAudioData(const SGFrameInfo& frame);
    int append(const uint8_t* begin, const uint8_t* end, const File& with);

    File m_file;
    WorkBuffer m_outBuffer;
};

}  // namespace Norvale::Avpack
