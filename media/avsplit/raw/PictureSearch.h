#pragma once

#include <algorithm>
#include <climits>

#include "media/avsplit/framework/LogicData.h"

namespace Norvale::Avsplit {

// Finds the end of a frame in a raw stream: the first border behind the frame's own picture. A
// search that comes to the end of the window goes on from there in the next pass.
class PictureSearch {
  public:
    // The window index of the border's start code; -1 when it isn't there yet. isPicture and
    // isBorder are asked about a start code's index, of which `needed` bytes are in the window.
    // Behind `longestHead` bytes any border will do, picture or not.
    template <class IsPicture, class IsBorder>
    int findEnd(CLogicData& window, int start, int needed, IsPicture isPicture, IsBorder isBorder,
                int longestHead = INT_MAX) {
        int from = start == 0 ? window.Searched() : 0;
        if (from == 0) {
            from = start;
            m_inPicture = false;
        }
        for (;; from += 3) {
            from = findStartCode(window, from);
            if (window.Size() - from < needed) break;
            bool behindHead = m_inPicture || from - start >= longestHead;
            if (behindHead && isBorder(from)) return from;
            m_inPicture = m_inPicture || isPicture(from);
        }
        if (window.AtEnd() && m_inPicture) return window.Size();
        window.SetSearched(std::max(start, std::min(from, window.Size() - 2)));
        return -1;
    }

  private:
    bool m_inPicture = false;
};

}  // namespace Norvale::Avsplit
