#pragma once

#include <array>
#include <memory>

#include "media/avsplit/detection/Markers.h"
#include "media/avsplit/detection/RawTypeVote.h"
#include "media/avsplit/framework/AnalyzerInterfaces.h"

namespace Norvale::Avsplit {

// Finds out from a stream's first bytes which format it is in, and makes the analyzer for it.
// What it counts goes on over the windows of one stream.
class CParserCreator {
  public:
    // The SP_STREAM_TYPE, 0 while undecided. Keeps in the window what the next call has to see. At
    // the end of the input it has to do with what has come.
    int GetAnalyType(CLogicData* window);

    // Null for a type without analyzer.
    static std::unique_ptr<IStreamAnalyzer> CreateStreamAnalyzer(unsigned type);
    static std::unique_ptr<IFileAnalyzer> CreateFileAnalyzer(unsigned type);

  private:
    int JudgeRawType(bool mayWait) const;
    int JudgeType(Window window, uint32_t id, size_t at);
    int ReJudgeType(Window window, uint32_t id, size_t at);
    int countMark(uint32_t id);
    bool isMpeg2Slice(uint32_t id);

    std::array<int, 11> m_counts{};  // of marks too short to be believed once
    int m_psCount = 0;
    size_t m_scanned = 0;  // bytes of the stream before the window
    uint32_t m_lastStartCode = 0;
    bool m_inSlices = false;  // of an MPEG-2 picture
    RawTypeVote m_rawVote;
};

}  // namespace Norvale::Avsplit
