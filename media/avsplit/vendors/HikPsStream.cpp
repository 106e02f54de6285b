#include "media/avsplit/vendors/HikPsStream.h"

namespace Norvale::Avsplit {

int CHikPsStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    const int size = window->Size();
    unsigned char* data = window->GetData(0, size);
    if (!data) return size ? int{SP_ERROR_SYSTEM_OUT_OF_MEMORY} : int{SP_SUCCESS};
    m_psParser.ReleaseFrames();
    m_receive = [receiver](SP_FRAME_INFO& frame) { receiver->OnFrame(&frame); };
    const size_t done = m_psParser.ParseStream({data, static_cast<size_t>(size)});
    const int rest = static_cast<int>(done);
    return rest < size ? window->SetCurParseIndex(rest) : int{SP_SUCCESS};
}

int CHikPsStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_receive = [receiver](SP_FRAME_INFO& frame) { receiver->OnFrame(&frame); };
    m_psParser.Flush();
    window->DropSaved();
    return SP_SUCCESS;
}

int CHikPsStream::ParseData(SP_INDEX_INFO* index, SP_FRAME_INFO* frame, IIndexCallBack* receiver) {
    if (!index || !frame || !frame->framePointer || !receiver) return SP_ERROR_PARAMETER;
    const SP_FRAME_INFO whole = *frame;
    m_receive = [=](SP_FRAME_INFO& found) {
        found.framePointer = whole.framePointer;
        found.frameLen = whole.frameLen;
        receiver->OnIndex(index, &found);
    };
    return ParseFrame(whole);
}

int CHikPsStream::ParseData(SP_FRAME_INFO* frame, IFrameCallBack* receiver) {
    if (!frame || !frame->framePointer || !receiver) return SP_ERROR_PARAMETER;
    m_receive = [receiver](SP_FRAME_INFO& found) { receiver->OnFrame(&found); };
    return ParseFrame(*frame);
}

int CHikPsStream::ParseFrame(const SP_FRAME_INFO& frame) {
    if (frame.frameLen < 0) return SP_ERROR_PARAMETER;
    m_psParser.ReleaseFrames();
    m_psParser.ParseFrame({frame.framePointer, static_cast<size_t>(frame.frameLen)});
    return SP_SUCCESS;
}

void CHikPsStream::OutputFrame(SP_FRAME_INFO& frame) {
    frame.frameSeq = -1;
    if (frame.frameType == SP_FRAME_TYPE_VIDEO) frame.frameSeq = m_nVideoSeq++;
    if (frame.frameType == SP_FRAME_TYPE_AUDIO) frame.frameSeq = m_nAudioSeq++;
    m_receive(frame);
}

}  // namespace Norvale::Avsplit
