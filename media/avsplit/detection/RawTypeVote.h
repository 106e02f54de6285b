#pragma once

#include <cstdint>

namespace Norvale::Avsplit {

// Guesses which raw stream it is from the bytes behind the start codes that nothing else claimed.
class RawTypeVote {
  public:
    void add(uint8_t code, bool beginsStream);
    // An SP_STREAM_TYPE; 0 while the codes say too little.
    int result() const;
    // The SP_STREAM_TYPE that a stream shows by beginning with all that a picture needs and the
    // picture. From there on, other marks are probably picture data.
    int opening() const { return m_opening; }

  private:
    int judgeOpening(uint8_t code) const;

    int m_first = -1;  // the code that the stream begins with
    int m_opening = 0;
    uint8_t m_previous = 0;
    int m_mpeg4Pictures = 0;
    int m_mpeg2Pairs = 0;
    int m_h264Units = 0;
    bool m_h264Sets = false;  // a picture parameter set right behind a sequence parameter set
    unsigned m_h265Sets = 0;  // VPS, SPS and PPS seen without another unit in between: a bit each
    bool m_h265 = false;
    int m_audioBlocks = 0;
};

}  // namespace Norvale::Avsplit
