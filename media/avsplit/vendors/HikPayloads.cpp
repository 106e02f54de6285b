#include "media/avsplit/vendors/HikPayloads.h"

#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

// Takes the frame that is of the same kind as the one looked for.
struct OneFrame : IFrameCallBack {
    explicit OneFrame(const SP_FRAME_INFO& wanted) : frame(wanted) {}
    int OnFrame(SP_FRAME_INFO* found) override {
        if (found->frameType == frame.frameType) frame = *found;
        return 0;
    }
    SP_FRAME_INFO frame;
};

}  // namespace

int hikStreamType(const SP_FRAME_INFO& frame) {
    const uint32_t id = frame.frameLen < 4 ? 0 : Media::readBe32(frame.framePointer);
    if (id == 0x000001BA) return SP_STREAM_TYPE_HIK_PS;
    return id == 0x01000000 ? SP_STREAM_TYPE_HIK_PRIVATE : 0;
}

void HikPayloads::Learn(int streamType, const SP_FRAME_INFO& frame) {
    if (m_knowsHikPs || streamType != SP_STREAM_TYPE_HIK_PS) return;
    SP_FRAME_INFO first = frame;
    OneFrame ignored(first);
    m_hikPsStream.ParseData(&first, &ignored);
    m_knowsHikPs = true;
}

void HikPayloads::Find(int streamType, SP_FRAME_INFO& frame) {
    SP_INDEX_INFO place{};
    OneFrame found(frame);
    found.frame.streamPointer = frame.framePointer;
    found.frame.streamLen = frame.frameLen;
    switch (streamType) {
        case SP_STREAM_TYPE_HIK_PS:
            m_hikPsStream.ParseData(&frame, &found);
            break;
        case SP_STREAM_TYPE_HIK_PRIVATE:
            m_hikPrivateStream.ParseData(&place, &found.frame);
            break;
        default:
            return;
    }
    frame.streamPointer = found.frame.streamPointer;
    frame.streamLen = found.frame.streamLen;
}

}  // namespace Norvale::Avsplit
