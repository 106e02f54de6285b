#include "media/avsplit/streams/WavStream.h"

#include <algorithm>
#include <string_view>

#include "media/avsplit/framework/LogicData.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

constexpr uint16_t kPcm = 1, kImaAdpcm = 17;

int encodeTypeOf(uint16_t formatTag) {
    if (formatTag == kPcm) return SP_ENCODE_AUDIO_PCM16;
    return formatTag == kImaAdpcm ? SP_ENCODE_AUDIO_IMA : SP_ENCODE_AUDIO_UNKNOWN;
}

}  // namespace

int CWavStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    int at = m_bHadPrevParsed ? 0 : ReadHeader(*window);
    if (window->Size() > kLongestFrame) m_bHadPrevParsed = true;  // a file without samples
    return m_bHadPrevParsed ? CutFrames(*window, at, *receiver) : window->KeepFrom(0);
}

// A file that was broken off, or written into a pipe, has less than its header says.
int CWavStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    if (!m_bHadPrevParsed) return SP_SUCCESS;
    window->JoinSaved();
    return CutFrames(*window, 0, *receiver);
}

// Returns where the samples begin.
int CWavStream::ReadHeader(CLogicData& window) {
    constexpr int kFormat = 20, kSmallestHeader = 38, kDataHead = 8;
    const unsigned char* bytes = window.GetData(0, window.Size());
    if (!bytes || window.Size() < kSmallestHeader) return 0;
    const std::string_view text(reinterpret_cast<const char*>(bytes),
                                static_cast<size_t>(window.Size()));
    if (m_isJoined && !text.starts_with("RIFF")) {  // nothing tells how much is left from here on
        m_nDataLeft = UINT32_MAX;
        m_bHadPrevParsed = true;
        return 0;
    }
    const size_t data = text.find("data", static_cast<size_t>(window.Searched()));
    if (data == text.npos) window.SetSearched(window.Size() - 3);
    if (data == text.npos || text.size() - data < kDataHead) return 0;

    m_wavInfo = Media::readLe<Media::Avi_WaveFormat>(bytes + kFormat);
    if (m_wavInfo.wFormatTag == kImaAdpcm && m_wavInfo.nBlockAlign)
        m_nPCMLenPerFrame = m_wavInfo.nBlockAlign;
    const uint32_t size = Media::readLe32(bytes + data + 4);
    m_nDataLeft = size ? size : UINT32_MAX;  // 0: whoever wrote it was stopped
    m_bHadPrevParsed = true;
    return static_cast<int>(data) + kDataHead;
}

int CWavStream::CutFrames(CLogicData& window, int at, IFrameCallBack& receiver) {
    while (m_nDataLeft) {
        uint32_t length = std::min(m_nPCMLenPerFrame, m_nDataLeft);
        if (window.AtEnd()) length = std::min(length, static_cast<uint32_t>(window.Size() - at));
        unsigned char* samples = length ? window.GetData(at, static_cast<int>(length)) : nullptr;
        if (!samples) return window.KeepFrom(at);

        SP_FRAME_INFO frame{};
        frame.frameType = SP_FRAME_TYPE_AUDIO;
        frame.streamType = GetType();
        frame.frameEncodeType = encodeTypeOf(m_wavInfo.wFormatTag);
        frame.channels = m_wavInfo.nChannels;
        frame.samplesPerSec = static_cast<int>(m_wavInfo.nSamplesPerSec);
        frame.bitsPerSample = m_wavInfo.wBitsPerSample == 8 ? 8 : 16;
        frame.frameSeq = ++m_nIDCount;
        frame.framePointer = frame.streamPointer = samples;
        frame.frameLen = frame.streamLen = static_cast<int>(length);
        window.SetKeyPos(at, at);
        receiver.OnFrame(&frame);
        m_nDataLeft -= length;
        at += static_cast<int>(length);
    }
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
