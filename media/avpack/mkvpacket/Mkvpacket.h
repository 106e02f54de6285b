#pragma once

#include <map>
#include <optional>
#include <utility>

#include "media/avpack/core/Package.h"
#include "media/avpack/core/WorkBuffer.h"
#include "media/avpack/mkvpacket/Elements.h"
#include "media/common/Mutex.h"

namespace Norvale::Avpack {

// Writes Matroska files with one video track, H.264 or MPEG-4; other video has no codec id there.
// The first key frame begins the track; what comes before it, and frames of another encoding, are
// dropped. Pictures follow one another at the frame rate of the first one, whatever their time
// stamps say.
//
// A file that breaks off plays up to there: only its index is missing.
class CMkvPacket final : public CPackage {
  public:
    CMkvPacket(unsigned type, const SGCreateParam* param);

    int Init() override;
    int Deinit() override;
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;
    int GetFileHeader(SGOutputData*) override { return SG_ERR_NOERR; }

  private:
    struct Track {
        uint32_t m_nVEncode;
        Media::PictureRate frameRate;
        uint64_t m_nVideoNum = 0;  // frames so far
        // The cluster that takes the pictures: its place in the file, and the size of its content.
        uint64_t m_ClusterIDPos = 0;
        uint64_t clusterSize = 0;
    };
    // Of H.264: the latest by type and id.
    using ParameterSets = std::map<std::pair<int, uint32_t>, std::vector<uint8_t>>;
    struct File {
        Mkv::Front front;
        uint64_t m_nFileOffset = 0;   // the end; 0 until the header is written
        ParameterSets parameterSets;  // that came until the track had them
        bool hasParameterSets = false;
        std::optional<Track> track;
        std::vector<uint8_t> cues = Mkv::beginCues();
    };

    bool hasHeader() const { return m_file && m_file->m_nFileOffset != 0; }
    int InputVideoData(const SGFrameInfo& frame);
    std::vector<uint8_t> takeConfig(const SGFrameInfo& frame, std::span<const uint8_t>& bytes);
    const ParameterSets& keepParameterSets(std::span<const uint8_t> frame);
    std::span<uint8_t> layOut(std::span<const uint8_t> picture, bool isH264);
    bool writePicture(Track& track, std::span<uint8_t> picture, uint32_t subType);
    void deliverFront();

    Media::Mutex m_lockData;  // guards what follows
    std::optional<File> m_file;
    WorkBuffer m_outBuffer;
};

}  // namespace Norvale::Avpack
