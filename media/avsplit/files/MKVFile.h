#pragma once

#include <mutex>

#include "media/avsplit/files/MkvParts.h"
#include "media/avsplit/framework/IndexedFile.h"

namespace Norvale::Avsplit {

// Matroska files, also those that were never finished. Tells the frames of all tracks as they come:
// H.264 with start codes, key frames with what their decoder needs in front. Sound is told without
// its bytes; AAC comes back with ADTS headers. Frames of codecs that it doesn't know have no
// length.
class CMKVFile : public IndexedFile {
  protected:
    int Walk(CFileParseContext& file) override;
    int ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) override;

  private:
    struct Place {
        int64_t offset;
        int32_t size;
        uint32_t track;  // in m_tracks
    };

    int ParseSegment(CFileParseContext& file, int64_t begin, int64_t end);
    void ParseMetaSeek(CFileParseContext& file, int64_t at, int64_t segment);
    void ParseTrack(CFileParseContext& file, int64_t at);
    int ParseBlock(CFileParseContext& file, int64_t at, int64_t size);
    int ReportFrame(const Place& place);
    int ReadVideo(const Place& place, bool isMarkedKey, SP_FRAME_INFO& frame,
                  FrameReader& reader) const;
    int ReadAudio(const Place& place, SP_FRAME_INFO& frame, FrameReader& reader) const;

    bool m_bTrackHasParsed = false;
    std::vector<Mkv::Track> m_tracks;  // unchanged from the first report on
    Mkv::Block m_block;                // of the walk, as are the next two
    int m_videoSeq = 0;
    int m_audioSeq = 0;

    std::mutex m_placesLock;
    std::vector<Place> m_places;  // of the frames told, in the order of the file
};

}  // namespace Norvale::Avsplit
