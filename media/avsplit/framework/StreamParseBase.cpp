#include "media/avsplit/framework/StreamParseBase.h"

#include <algorithm>

namespace Norvale::Avsplit {
namespace {
constexpr int kIdSize = 4;
}

int CStreamParseBase::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_pFrameCallBack = receiver;
    DoInit();
    return Scan(window);
}

int CStreamParseBase::FlushHeldFrames(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_pFrameCallBack = receiver;
    window->JoinSaved();
    int result = Scan(window);
    window->DropSaved();
    return result;
}

int CStreamParseBase::Scan(CLogicData* window) {
    const int size = window->Size();
    int next = std::min(window->Delivered(), size);  // no identifier begins before it
    unsigned id = 0xFFFFFFFF;
    for (int i = next; i < size; ++i) {
        id = id << 8 | window->GetByte(i);
        if (i - next < kIdSize - 1 || !CheckFrameID(static_cast<int>(id))) continue;

        int start = i - (kIdSize - 1);
        SP_FRAME_INFO frame{};
        if (!BuildFrame(window, start, frame) || !FinishFrame(window, start, frame)) {
            OnOneParseOver();
            return window->SetCurParseIndex(start);
        }
        // A frame shorter than its identifier is none.
        if (frame.frameLen >= kIdSize) {
            window->SetKeyPos(start + (frame.streamPointer - frame.framePointer), start);
            DoCallBack(&frame);
        }
        next = start + std::clamp(frame.frameLen, kIdSize, size - start);
        i = next - 1;
        id = 0xFFFFFFFF;
    }
    OnOneParseOver();
    if (size == 0) return SP_SUCCESS;
    // An identifier may lie across the end of this block.
    window->SetDelivered(next);
    return window->SetCurParseIndex(std::max(0, size - kIdSize));
}

// Checks the frame and settles its length.
bool CStreamParseBase::FinishFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (frame.errorFlags == SP_ERROR_FLAGS_NOERROR) FrameVerify(window, frameStart, frame);
    if (frame.errorFlags != SP_ERROR_FLAGS_LENGTH) return true;
    if (!GetActualFrameLength(window, frameStart, frame)) return false;
    frame.framePointer = frame.streamPointer = window->GetData(frameStart, frame.frameLen);
    // A length that the stream told may reach beyond the frame.
    frame.streamLen = std::min(frame.streamLen, frame.frameLen);
    return frame.framePointer != nullptr;
}

bool CStreamParseBase::GetActualFrameLength(CLogicData* window, int frameStart,
                                            SP_FRAME_INFO& frame) {
    return FindFrameEnd(window, frameStart, frameStart + kIdSize, frame);
}

bool CStreamParseBase::FindFrameEnd(CLogicData* window, int frameStart, int begin,
                                    SP_FRAME_INFO& frame) {
    const int size = window->Size();
    // Goes on where the pass before stopped, three bytes back: a border may lie across the blocks.
    int from = frameStart == 0 ? std::max(begin, window->Searched()) : begin;
    unsigned id = 0xFFFFFFFF;
    for (int i = from; i < size; ++i) {
        id = id << 8 | window->GetByte(i);
        // Ones may be an identifier, but the search also begins with them.
        bool wholeId = i - from >= kIdSize - 1 || id != 0xFFFFFFFF;
        if (!wholeId || !IsBorderID(static_cast<int>(id))) continue;
        SetActualFrameLength(frameStart, static_cast<int>(id), i, frame);
        return true;
    }
    if (window->AtEnd()) {
        frame.frameLen = size - frameStart;
        return true;
    }
    window->SetSearched(std::max(begin, size - (kIdSize - 1)));
    return false;
}

bool CStreamParseBase::IsBorderAt(const CLogicData& window, int index) {
    if (window.AtEnd() && index == window.Size()) return true;
    if (!window.IsParameterValid(index, kIdSize)) return false;
    unsigned id = 0;
    for (int i = 0; i < kIdSize; ++i) id = id << 8 | window[index + i];
    return IsBorderID(static_cast<int>(id));
}

void CStreamParseBase::SetActualFrameLength(int frameStart, int /*border*/, int borderEnd,
                                            SP_FRAME_INFO& frame) {
    frame.frameLen = borderEnd - frameStart - (kIdSize - 1);
}

void CStreamParseBase::DoCallBack(SP_FRAME_INFO* frame) {
    if (m_pFrameCallBack) m_pFrameCallBack->OnFrame(frame);
}

}  // namespace Norvale::Avsplit
