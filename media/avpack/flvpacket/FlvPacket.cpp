#include "media/avpack/flvpacket/FlvPacket.h"

#include <algorithm>

#include "media/common/Annexb.h"
#include "media/common/AvcConfig.h"

namespace Norvale::Avpack {

using namespace Flv;

namespace {

constexpr uint32_t kWorkSize = 2 << 20;  // grows for larger frames
constexpr size_t kMaxParameterSet = 256;
constexpr size_t kMaxStart = kFrontSize + kVideoTagSize + 11 + 2 * kMaxParameterSet;

// What a decoder must know first, from the key frame that begins the stream.
uint8_t* WriteAvcStart(uint8_t* to, std::span<const uint8_t> keyFrame) {
    auto find = [&](int type) {
        const auto unit = Media::findH264Unit(keyFrame, type);
        return unit.size() <= kMaxParameterSet ? unit : std::span<const uint8_t>();
    };
    const auto sps = find(7), pps = find(8);
    uint8_t* const config = to + kVideoDataOffset;
    Media::writeAvcConfig(config, sps, pps);
    if (sps.empty()) std::fill_n(config, 4, 0);  // neither version nor profile
    return writeVideoTag(to, AvcPacket::Config, true, 0, Media::avcConfigSize(sps, pps));
}

}  // namespace

CFlvPacket::CFlvPacket(unsigned type, const SGCreateParam* param)
    : CPackage(type, param), m_outBuffer(func_malloc, func_free) {
    m_outBuffer.room(kWorkSize);
}

int CFlvPacket::Init() {
    static_cast<FlvOutput&>(*this) = {};
    return SG_ERR_NOERR;
}

int CFlvPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    if (frame->frame_type == SG_FRAME_TYPE_VIDEO) return InputVideoData(*frame);
    if (frame->frame_type == SG_FRAME_TYPE_AUDIO) return InputAudioData(*frame);
    return SG_ERR_PARAM_ERR;
}

int CFlvPacket::InputVideoData(const SGFrameInfo& frame) {
    const bool isKey = frame.frame_sub_type == SG_FRAME_SUB_TYPE_I;
    if (!isH264(frame) || (!isKey && !m_metaData.m_bVideoFlag)) return SG_ERR_NOERR;
    // Short start codes become lengths of four bytes.
    const size_t room = size_t{frame.frame_size} + frame.frame_size / 3;
    uint8_t* const out = m_outBuffer.room(kMaxStart + kVideoTagSize + room);
    if (!out) return SG_ERR_MEMORY_OUT;

    MetaData metaData = m_metaData;
    uint8_t* tag = out;
    if (!metaData.m_bVideoFlag) {
        metaData.m_bVideoFlag = true;
        metaData.m_dWidth = frame.width;
        metaData.m_dHeight = frame.heigth;
        metaData.m_dFrameRate = frame.frame_rate ? frame.frame_rate : 25;
        tag = WriteAvcStart(writeFront(tag, metaData, isStream()), bytesOf(frame));
    }
    const size_t size = Media::toLengthPrefixed(bytesOf(frame), {tag + kVideoDataOffset, room});
    if (size > kMaxVideoData) return SG_ERR_MEMORY_OUT;

    m_metaData = metaData;
    m_nVTimeStamp = timeOfNextPicture();
    append(out, writeVideoTag(tag, AvcPacket::Units, isKey, m_nVTimeStamp, size));
    m_nAFrameLen = 0;
    m_metaData.m_dDuration = ++m_nVFrameNum / m_metaData.m_dFrameRate;
    return SG_ERR_NOERR;
}

int CFlvPacket::InputAudioData(const SGFrameInfo& frame) {
    if (frame.frame_encode != SG_ENCODE_AUDIO_PCM && frame.frame_encode != SG_ENCODE_AUDIO_PCM16)
        return SG_ERR_NOERR;
    if (!m_metaData.m_bVideoFlag) return SG_ERR_NOERR;
    uint8_t* const out = m_outBuffer.room(kAudioTagSize + uint64_t{frame.frame_size});
    if (!out || frame.frame_size > kMaxAudioData) return SG_ERR_MEMORY_OUT;

    m_metaData.m_bAudioFlag = true;
    m_metaData.m_dSampleRate = frame.sample_rate;
    m_metaData.m_dSampleSize = frame.bit_per_sample;
    if (frame.channels == 1 || frame.channels == 2) m_metaData.m_bChannel = frame.channels == 2;
    // Counts two bytes a sample.
    uint32_t time = m_nVTimeStamp;
    if (frame.sample_rate) time += 1000 * m_nAFrameLen / (2 * uint64_t{frame.sample_rate});
    append(out, writeAudioTag(out, frame, time));
    m_nAFrameLen += frame.frame_size;
    return SG_ERR_NOERR;
}

int CFlvPacket::CreateTailer(const SGTailerInfo*, unsigned) {
    if (isStream() || !m_metaData.m_bVideoFlag) return SG_ERR_NOERR;
    uint8_t* const out = m_outBuffer.data();
    append(out, writeVideoTag(out, AvcPacket::End, true, timeOfNextPicture(), 0));
    Deliver({out, writeFront(out, m_metaData, false)}, SeekOrigin::Begin);
    return SG_ERR_NOERR;
}

uint32_t CFlvPacket::timeOfNextPicture() const {
    return static_cast<uint32_t>(1000 * m_nVFrameNum / m_metaData.m_dFrameRate);
}

void CFlvPacket::append(const uint8_t* begin, const uint8_t* end) {
    m_metaData.m_dFileSize += Deliver({begin, end});
}

}  // namespace Norvale::Avpack
