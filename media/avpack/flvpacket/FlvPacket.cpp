#include "media/avpack/flvpacket/FlvPacket.h"

#include <algorithm>

#include "media/common/Annexb.h"
#include "media/common/AvcConfig.h"
#include "media/common/Bytes.h"

namespace Norvale::Avpack {

using namespace Flv;
using Media::inMilliseconds;

namespace {

constexpr uint32_t kWorkSize = 2 << 20;  // grows for larger frames

// What a decoder must know first, from the key frame that begins the stream.
std::vector<uint8_t> makeConfig(std::span<const uint8_t> keyFrame) {
    std::vector<uint8_t> config = Media::makeAvcConfig(keyFrame);
    const bool hasSps = config[5] & 0x1F;
    if (!hasSps) std::fill_n(config.begin(), 4, 0);  // neither version nor profile
    return config;
}

// One sample of each channel, in bytes.
uint32_t sampleFrameSize(const SGFrameInfo& sound) {
    return (sound.bit_per_sample == 8 ? 1 : 2) * std::max(sound.channels, 1u);
}

}  // namespace

CFlvPacket::CFlvPacket(unsigned type, const SGCreateParam* param)
    : CPackage(type, param), m_outBuffer(func_malloc, func_free, kWorkSize) {}

int CFlvPacket::Init() {
    m_file = {};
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
    File file = m_file;
    MetaData& metaData = file.m_metaData;
    if (!isH264(frame) || (!isKey && !metaData.m_bVideoFlag)) return SG_ERR_NOERR;
    std::vector<uint8_t> config;
    if (isKey && !file.hasParameterSets) {
        config = makeConfig(bytesOf(frame));
        file.hasParameterSets = Media::isComplete(config);
        if (metaData.m_bVideoFlag && !file.hasParameterSets) config.clear();
    }
    const size_t room = Media::lengthPrefixedRoom(frame.frame_size);
    uint8_t* const out = m_outBuffer.room(kFrontSize + 2 * kVideoTagSize + config.size() + room);
    if (!out) return SG_ERR_MEMORY_OUT;

    uint8_t* tag = out;
    if (!metaData.m_bVideoFlag) {
        metaData.m_bVideoFlag = true;
        metaData.m_dWidth = frame.width;
        metaData.m_dHeight = frame.heigth;
        file.rate = frameRateOf(frame);
        metaData.m_dFrameRate = file.rate.perSecond();
        tag = writeFront(tag, metaData, isStream());
    }
    file.addPicture(m_sourceTime, m_delay);
    if (!config.empty()) {
        Media::writeBytes(tag + kVideoDataOffset, config.data(), config.size());
        tag = writeVideoTag(tag, AvcPacket::Config, true, file.m_nVTimeStamp, config.size());
    }
    const size_t size = Media::toLengthPrefixed(bytesOf(frame), {tag + kVideoDataOffset, room});
    if (size > kMaxVideoData) return SG_ERR_MEMORY_OUT;
    return append(
        out, writeVideoTag(tag, AvcPacket::Units, isKey, file.m_nVTimeStamp, size, file.m_nVDelay),
        file);
}

int CFlvPacket::InputAudioData(const SGFrameInfo& frame) {
    if (frame.frame_encode != SG_ENCODE_AUDIO_PCM && frame.frame_encode != SG_ENCODE_AUDIO_PCM16)
        return SG_ERR_NOERR;
    File file = m_file;
    MetaData& metaData = file.m_metaData;
    if (!metaData.m_bVideoFlag) return SG_ERR_NOERR;
    uint8_t* const out = m_outBuffer.room(kAudioTagSize + uint64_t{frame.frame_size});
    if (!out || frame.frame_size > kMaxAudioData) return SG_ERR_MEMORY_OUT;

    metaData.m_bAudioFlag = true;
    metaData.m_dSampleRate = frame.sample_rate;
    metaData.m_dSampleSize = frame.bit_per_sample;
    if (frame.channels == 1 || frame.channels == 2) metaData.m_bChannel = frame.channels == 2;
    file.m_nATimeStamp = file.timeOfSound(frame, m_sourceTime);
    return append(out, writeAudioTag(out, frame, file.m_nATimeStamp), file);
}

int CFlvPacket::CreateTailer(const SGTailerInfo*, unsigned) {
    if (isStream() || !m_file.m_metaData.m_bVideoFlag) return SG_ERR_NOERR;
    uint8_t* const out = m_outBuffer.data();
    append(out, writeVideoTag(out, AvcPacket::End, true, m_file.m_nVEnd, 0), m_file);
    Deliver({out, writeFront(out, m_file.m_metaData, false)}, SeekOrigin::Begin);
    return SG_ERR_NOERR;
}

void CFlvPacket::File::addPicture(std::optional<int64_t> sourceTime, int64_t delay) {
    ++m_nVFrameNum;
    m_nASamples = 0;
    m_nVTimeStamp = m_nVEnd;
    m_nVEnd = static_cast<uint32_t>(rate.timeOf(m_nVFrameNum, 1000));
    m_metaData.m_dDuration = static_cast<double>(m_nVFrameNum) / m_metaData.m_dFrameRate;
    if (!sourceTime) return;
    m_nVTimeStamp = inMilliseconds(*sourceTime);
    m_nVDelay = inMilliseconds(*sourceTime + delay) - m_nVTimeStamp;
    m_nVEnd = m_nVTimeStamp + m_nVDelay + static_cast<uint32_t>(rate.timeOf(1, 1000));
    m_metaData.m_dDuration = m_nVEnd / 1000.0;
}

uint32_t CFlvPacket::File::timeOfSound(const SGFrameInfo& sound,
                                       std::optional<int64_t> sourceTime) {
    const uint64_t samples = sound.frame_size / sampleFrameSize(sound);
    const uint32_t rate = sound.sample_rate;
    if (sourceTime) {
        const int64_t time = m_soundClock.next(sourceTime);
        if (rate) m_soundClock.add(m_soundSteps.next(samples * Media::kTicksPerSecond, rate));
        return inMilliseconds(time);
    }
    // Sound that came ahead of its picture must not be overtaken.
    const auto sinceVideo = static_cast<uint32_t>(rate ? 1000 * m_nASamples / rate : 0);
    m_nASamples += samples;
    return std::max(m_nATimeStamp, m_nVTimeStamp + sinceVideo);
}

// Writes tags at the end. The file becomes what it is with them once they are taken.
int CFlvPacket::append(const uint8_t* begin, const uint8_t* end, const File& with) {
    const int32_t taken = Deliver({begin, end});
    if (taken < end - begin) return SG_ERR_MEMORY_OUT;
    m_file = with;
    m_file.m_metaData.m_dFileSize += taken;
    return SG_ERR_NOERR;
}

}  // namespace Norvale::Avpack
