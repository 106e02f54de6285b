#pragma once

#include <memory>

#include "media/avsplit/es/ESParser.h"
#include "media/avsplit/framework/IndexedFile.h"

namespace Norvale::Avsplit {

// IFV recordings: four objects that describe the file, then segments, each with a table of frames.
// All frames are told as pictures.
class CIfvFile : public IndexedFile {
  protected:
    int Walk(CFileParseContext& file) override;
    int ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) override;

  private:
    struct IndexItem;

    bool ParseHeader(CFileParseContext& file);
    int ParseDataSegment(CFileParseContext& file);
    void ReportEntry(const CFileParseContext& file, const IndexItem& item);

    uint32_t m_fileSize = 0;  // as the file tells it
    uint32_t m_timeScale = 0;
    SP_FRAME_INFO m_picture{};  // what all have in common
    std::unique_ptr<CESParser> m_pEsParser;
    int m_videoSeq = 0;
    int64_t m_frameBytes = 0;  // of the frames told
};

}  // namespace Norvale::Avsplit
