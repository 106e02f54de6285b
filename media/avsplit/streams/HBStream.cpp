#include "media/avsplit/streams/HBStream.h"

#include <utility>

#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {
constexpr int kHeadSize = 16;
constexpr int kBlockSize = 1024;
}  // namespace

bool CHBStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    frame.streamType = SP_STREAM_TYPE_HB;
    if (m_nScanID == kOldAudioId)
        return buildOldAudioBlock(*window, frameStart, kLongAudioHead, frame);
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    return TakeFrame(*window, frameStart, kHeadSize, kBlockSize, frame);
}

void CHBStream::DoCallBack(SP_FRAME_INFO* frame) {
    if (frame->errorFlags != SP_ERROR_FLAGS_NOERROR) return NeedClear();
    if (frame->frameType == SP_FRAME_TYPE_VIDEO) return TakeBlock(*frame);
    frame->frameSeq = ++m_nAudioFrameNumber;
    CStreamParseBase::DoCallBack(frame);
}

void CHBStream::NeedClear() {
    m_sequence.reset();
    m_step = STEP_NEED_CLEAR;
}

void CHBStream::TakeBlock(const SP_FRAME_INFO& frame) {
    const unsigned char* head = frame.framePointer;
    const Block block{head[5] >> 3, Media::readLe16(head + 6) >> 3, Media::readLe32(head + 12)};
    const std::optional<Block> last = std::exchange(m_lastBlock, block);
    if (last && (last->rate != block.rate || last->size != block.size)) NeedClear();
    if (m_sequence && block.sequence != *m_sequence + 1) return NeedClear();
    if (!m_sequence) m_joined.ClearBuffer();
    m_sequence = block.sequence;
    if (m_step == STEP_NEED_CLEAR) {
        m_step = STEP_BEGIN_FIND_I_FRAME;
        return;
    }
    if (m_joined.JoinData(frame.streamPointer, frame.streamLen) == SP_SUCCESS)
        m_pictures.ParseData(&m_joined, this);
}

int CHBStream::OnFrame(SP_FRAME_INFO* picture) {
    if (m_step == STEP_BEGIN_FIND_I_FRAME && isKeyFrame(*picture)) m_step = STEP_FINISH;
    if (m_step != STEP_FINISH) return SP_SUCCESS;
    // The next block takes the place of the joined ones.
    unsigned char* copy = m_copies.InsertBuffer(picture->framePointer, picture->frameLen);
    if (!copy) {
        m_step = STEP_BEGIN_FIND_I_FRAME;
        return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    }
    picture->streamPointer = copy + (picture->streamPointer - picture->framePointer);
    picture->framePointer = copy;
    picture->streamType = SP_STREAM_TYPE_HB;
    if (picture->frameType == SP_FRAME_TYPE_VIDEO) picture->frameRate = m_lastBlock->rate;
    CStreamParseBase::DoCallBack(picture);
    return SP_SUCCESS;
}

int CHBStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (int error = FlushHeldFrames(window, receiver)) return error;
    return m_pictures.FlushBuffer(&m_joined, this);
}

}  // namespace Norvale::Avsplit
