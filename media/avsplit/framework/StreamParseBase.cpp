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

// The index of the first identifier of a kind that begins at `from` or behind it; -1 without one.
template <class IsWanted>
int CStreamParseBase::FindID(const CLogicData& window, int from, IsWanted isWanted) const {
    const int end = window.Size() - kIdSize + 1, firstByte = FirstByteOfIDs();
    for (int at = from; at < end; ++at) {
        if (firstByte >= 0) at = findByte(window, at, static_cast<unsigned char>(firstByte));
        if (at >= end) break;
        const auto id = static_cast<int>(window.GetIntValue(at));
        if (id == 0)  // which no format has
            at = findNonZero(window, at + kIdSize) - kIdSize;
        else if (isWanted(id))
            return at;
    }
    return -1;
}

int CStreamParseBase::Scan(CLogicData* window) {
    const int size = window->Size();
    int next = std::min(window->Delivered(), size);  // no identifier begins before it
    for (;;) {
        const int start = FindID(*window, next, [this](int id) { return CheckFrameID(id); });
        if (start < 0) break;
        SP_FRAME_INFO frame{};
        if (!BuildFrame(window, start, frame) || !FinishFrame(window, start, frame)) {
            next = BehindHopeless(*window, start);
            if (next >= 0) continue;
            OnOneParseOver();
            return window->SetCurParseIndex(start);
        }
        // A frame shorter than its identifier is none.
        if (frame.frameLen >= kIdSize && frame.frameLen <= kLongestFrame) {
            window->SetKeyPos(start + (frame.streamPointer - frame.framePointer), start);
            DoCallBack(&frame);
        }
        next = start + std::clamp(frame.frameLen, kIdSize, size - start);
    }
    OnOneParseOver();
    if (size == 0) return SP_SUCCESS;
    // An identifier may lie across the end of this block.
    window->SetDelivered(next);
    return window->SetCurParseIndex(std::max(0, size - kIdSize));
}

// Where to go on behind a frame that can't become complete any more: because nothing real is that
// long, or because the input has ended. Identifiers in what it claimed are looked at, but for what
// was searched already. -1: it may become complete.
int CStreamParseBase::BehindHopeless(CLogicData& window, int frameStart) {
    const int searched = window.Searched();
    if (!window.AtEnd() && searched - frameStart <= kLongestFrame) return -1;
    window.SetSearched(0);
    return std::max(frameStart + kIdSize, searched);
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
    const int from = frameStart == 0 ? std::max(begin, window->Searched()) : begin;
    const int border = FindID(*window, from, [this](int id) { return IsBorderID(id); });
    if (border >= 0) {
        const auto id = static_cast<int>(window->GetIntValue(border));
        SetActualFrameLength(frameStart, id, border + kIdSize - 1, frame);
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
    return window.IsParameterValid(index, kIdSize) &&
           IsBorderID(static_cast<int>(window.GetIntValue(index)));
}

void CStreamParseBase::SetActualFrameLength(int frameStart, int /*border*/, int borderEnd,
                                            SP_FRAME_INFO& frame) {
    frame.frameLen = borderEnd - frameStart - (kIdSize - 1);
}

void CStreamParseBase::DoCallBack(SP_FRAME_INFO* frame) {
    if (m_pFrameCallBack) m_pFrameCallBack->OnFrame(frame);
}

}  // namespace Norvale::Avsplit
