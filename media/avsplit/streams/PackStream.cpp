#include "media/avsplit/streams/PackStream.h"

#include <algorithm>

namespace Norvale::Avsplit {

bool CPackStream::CheckFrameID(int id) {
    return id == (0x100 | kPackHeader);
}

bool CPackStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    constexpr int kStartCode = 4, kHead = 6;
    const int size = window->Size();
    int from = std::max(frameStart + kStartCode, frameStart == 0 ? window->Searched() : 0);
    int end = -1;
    while (end < 0) {
        const int code = findStartCode(*window, from);
        const int id = window->GetByte(code + 3);
        // What isn't sound or video may hold any bytes. It is passed over if its length is right.
        const bool isOpaque = id == kSystemHeader || id == kProgramMap || id == kPadding;
        unsigned short length = 0;
        if (isOpaque) window->GetShortValue(code + kStartCode, length);
        const int next = code + kHead + length;
        if (!window->AtEnd() && size < (isOpaque ? next : code) + kStartCode) {
            // The first bytes of a start code may have come.
            window->SetSearched(code < size ? code : std::max(from, size - 2));
            return false;
        }
        if (size < code + kStartCode)
            end = size;
        else if (id == kPackHeader)
            end = code;
        from = isOpaque && window->GetIntValue(next) >> 8 == 1 ? next : code + 3;
    }
    frame.frameLen = frame.streamLen = end - frameStart;
    frame.framePointer = frame.streamPointer = window->GetData(frameStart, frame.frameLen);
    return frame.framePointer != nullptr;
}

}  // namespace Norvale::Avsplit
