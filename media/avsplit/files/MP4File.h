#pragma once

#include "media/avsplit/es/ESParser.h"
#include "media/avsplit/files/Mp4Movie.h"
#include "media/avsplit/framework/IndexedFile.h"

namespace Norvale::Avsplit {

// MP4, QuickTime and 3GP files. Tells the frames of all video and sound tracks in the order in
// which they lie in the file: H.264 with start codes, key frames with what their decoder needs in
// front, AAC with ADTS headers. Fragments behind the movie's index are not read; the
// parse then ends with an error.
class CMP4File : public IndexedFile {
  protected:
    int Walk(CFileParseContext& file) override;
    int ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) override;

  private:
    int64_t FindBox(CFileParseContext& file, int64_t from, uint32_t type) const;
    int ParseMoov(CFileParseContext& file, int64_t at);
    int ReportFrames();
    int AppendHeaders(const Mp4::Sample& sample, FrameReader& reader) const;
    int AppendFrame(const Mp4::Sample& sample, FrameReader& reader) const;

    Mp4::Movie m_movie;  // complete before the first report, unchanged from then on
};

}  // namespace Norvale::Avsplit
