#include "media/avsplit/streams/VOBStream.h"

namespace Norvale::Avsplit {
namespace {
constexpr int kPackSize = 2048;
constexpr int kStartCode = 4;

// Behind the last pack there may be an end code.
bool isBorder(const CLogicData& window, int at) {
    constexpr uint8_t kProgramEnd = 0xB9;
    const uint8_t id = window[at + 3];
    return !window[at] && !window[at + 1] && window[at + 2] == 1 &&
           (id == kPackHeader || id == kProgramEnd);
}

}  // namespace

int CVOBStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (int error = FlushHeldFrames(window, receiver)) return error;
    return m_rwEx.FlushBuffer(&m_rwLogicData, this);
}

// What is no whole pack ends at the next pack header, and is dropped.
bool CVOBStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (!window->IsParameterValid(frameStart, 5)) return false;
    if (isMpeg1Pack({window->GetData(frameStart, 5), 5}))
        return CPackStream::BuildFrame(window, frameStart, frame);
    const int next = frameStart + kPackSize;
    const bool isWhole = window->IsParameterValid(frameStart, kPackSize);
    const bool isFollowed = window->IsParameterValid(next, kStartCode);
    if (!isFollowed && !window->AtEnd()) return false;
    frame.framePointer = frame.streamPointer = window->GetData(frameStart, kPackSize);
    frame.frameLen = frame.streamLen = kPackSize;
    if (!isWhole || (isFollowed && !isBorder(*window, next)))
        frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
    return true;
}

void CVOBStream::DoCallBack(SP_FRAME_INFO* pack) {
    if (pack->errorFlags) return;
    const std::span<unsigned char> bytes(pack->framePointer, static_cast<size_t>(pack->frameLen));
    const bool isMpeg1 = isMpeg1Pack(bytes);
    forEachPacket(bytes, [&](uint8_t id, std::span<unsigned char> packet) {
        const CPESPacket pes(packet, isMpeg1);
        if (id == kFirstAudio) OnAudio(*pack, pes);
        if (id != kFirstVideo) return true;
        const std::span<unsigned char> payload = pes.GetPayloadDataForPS();
        if (const PesClock clock = pes.GetClock(); clock.pts) m_videoClock = clock;
        m_times.add(m_joined, m_timer.read(pes));
        m_joined += std::ssize(payload);
        if (!payload.empty() &&
            m_rwLogicData.JoinData(payload.data(), static_cast<int>(payload.size())) == SP_SUCCESS)
            m_rwEx.ParseData(&m_rwLogicData, this);
        return true;
    });
}

void CVOBStream::OnAudio(const SP_FRAME_INFO& pack, const CPESPacket& packet) {
    const std::span<unsigned char> payload = packet.GetPayloadDataForPS();
    if (payload.empty()) return;
    SP_FRAME_INFO frame = pack;
    describeSound(SP_ENCODE_AUDIO_MP2, frame);
    frame.streamType = GetType();
    frame.streamPointer = payload.data();
    frame.streamLen = static_cast<int>(payload.size());
    frame.frameSeq = m_nAudioFrameNumber++;
    frame.timeStamp = packet.GetClock().Milliseconds();
    m_pFrameCallBack->OnToldFrame(&frame, m_timer.read(packet));
}

// The video's window moves on within this pass, so the picture needs bytes of its own.
int CVOBStream::OnFrame(SP_FRAME_INFO* picture) {
    unsigned char* copy = m_frameListBuffer.InsertBuffer(picture->framePointer, picture->frameLen);
    if (!copy) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    picture->framePointer = picture->streamPointer = copy;
    picture->streamType = GetType();
    picture->deinterlace = SP_DEINTERLACE_NONE;
    picture->timeStamp = m_videoClock.Milliseconds();
    int64_t stream = 0, start = 0;
    m_rwLogicData.GetKeyPos(stream, start);
    return m_pFrameCallBack->OnToldFrame(picture, m_timer.settle(m_times.take(start)));
}

}  // namespace Norvale::Avsplit
