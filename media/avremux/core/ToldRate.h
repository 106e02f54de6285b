#pragma once

#include <memory>

#include "media/avsplit/include/avsplit.h"
#include "media/common/StreamClocks.h"
#include "media/nalkit/Nalkit.h"

namespace Norvale::Avremux {

// Pictures a second, as the headers of a source tell them. For streams in MPEG packets the parser
// gives the rate that it has measured since the last picture, which jitters.
class ToldRate {
  public:
    Media::PictureRate of(const SP_FRAME_INFO& keyPicture);

  private:
    struct Close {
        void operator()(void* parser) const { H264_Parser_Close(parser); }
    };
    uint32_t fromParameterSets(const SP_FRAME_INFO& picture);  // 0 where they tell none

    std::unique_ptr<void, Close> m_h264;
    uint32_t m_rate = 0;  // the last one
};

}  // namespace Norvale::Avremux
