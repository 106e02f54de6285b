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
        // What isn't sound or video may hold any bytes.
        const bool isOpaque = id == kSystemHeader || id == kProgramMap || id == kPadding;
        if (size - code < (isOpaque ? kHead : kStartCode)) {
            if (window->AtEnd()) {
                end = size;
                break;
            }
            // The first bytes of a start code may have come.
            window->SetSearched(code < size ? code : std::max(from, size - 2));
            return false;
        }
        if (id == kPackHeader) end = code;
        unsigned short length = 0;
        if (isOpaque) window->GetShortValue(code + kStartCode, length);
        from = code + (isOpaque ? kHead + length : 3);
    }
    frame.frameLen = frame.streamLen = end - frameStart;
    frame.framePointer = frame.streamPointer = window->GetData(frameStart, frame.frameLen);
    return frame.framePointer != nullptr;
}

}  // namespace Norvale::Avsplit
