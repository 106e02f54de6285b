#include "media/avpack/asfpacket/AsfPacket.h"

#include <algorithm>

#include "media/avpack/tools/StreamFormat.h"
#include "media/common/Bytes.h"
#include "media/common/Mpeg4Config.h"

namespace Norvale::Avpack {

using namespace Media;

namespace {

constexpr uint32_t kWorkSize = 2 << 20;  // grows for larger frames
// What a stream announces when nothing has told of sound before its first picture.
constexpr Avi_WaveFormat kUsualSound{1, 1, 16000, 32000, 2, 16, 0};

}  // namespace

CAsfPacket::CAsfPacket(unsigned type, const SGCreateParam* param)
    : CPackage(type, param), m_outBuffer(func_malloc, func_free, kWorkSize) {}

int CAsfPacket::Init() {
    m_file = {};
    return SG_ERR_NOERR;
}

int CAsfPacket::CreateHeader(const SGHeaderInfo* header, unsigned) {
    if (!isStream() || !header || !header->audio.bAudio) return SG_ERR_NOERR;
    const SGAudioInfo& told = header->audio;
    SGFrameInfo sound{};
    sound.frame_encode = static_cast<uint32_t>(told.audioencode);
    sound.sample_rate = static_cast<uint32_t>(told.samplerate);
    sound.bit_per_sample = static_cast<uint32_t>(told.sampledepth);
    sound.channels = static_cast<uint32_t>(told.channels);
    const Avi_WaveFormat format = waveFormat(sound);
    if (format.wFormatTag && format.nSamplesPerSec) m_file.m_audio = format;
    return SG_ERR_NOERR;
}

int CAsfPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    if (frame->frame_type == SG_FRAME_TYPE_VIDEO) return InputVideoData(*frame);
    if (frame->frame_type == SG_FRAME_TYPE_AUDIO) return InputAudioData(*frame);
    return SG_ERR_PARAM_ERR;
}

// Takes the decoder configuration off an MPEG-4 key frame, which begins with its picture then. One
// that the header can't hold, or that differs from the header's, stays where it is.
std::span<const uint8_t> CAsfPacket::cutConfig(std::span<const uint8_t>& frame) const {
    static constexpr uint8_t kObject[] = {0x00}, kPicture[] = {0xB6};
    const auto [config, picture] = splitMpeg4KeyFrame(frame, kObject, kPicture);
    if (config.empty() || config.size() > AsfHeader::kMaxConfig) return {};
    if (m_file.m_header && !std::ranges::equal(config, m_file.m_header->config())) return {};
    frame = picture;
    return config;
}

// The creator hears of a frame that is dropped by a piece without bytes.
int CAsfPacket::drop() {
    Append({m_outBuffer.data(), size_t{0}}, m_file.m_nFileOffset);
    return SG_ERR_NOERR;
}

int CAsfPacket::InputVideoData(const SGFrameInfo& frame) {
    File& file = m_file;
    const bool isKey = isKeyPicture(frame);
    if (!file.m_header && !isKey) return drop();
    std::span<const uint8_t> bytes = bytesOf(frame), config;
    if (isKey && frame.frame_encode == SG_ENCODE_VIDEO_MPEG4) config = cutConfig(bytes);
    const size_t headerSize = file.m_header ? 0 : AsfHeader::kSize;
    const uint64_t packets = asfPacketCount(bytes.size());
    if (packets > UINT16_MAX) return SG_ERR_MEMORY_OUT;  // the index has 16 bits for them
    uint8_t* const out = m_outBuffer.room(headerSize + packets * kAsfPacketSize);
    if (!out) return SG_ERR_MEMORY_OUT;

    std::optional<AsfHeader> begun;
    if (headerSize) {
        begun.emplace(frame, config, isStream());
        if (isStream()) begun->audio = file.m_audio.value_or(kUsualSound);
        writeLe(out, begun->write());
    }
    Index_Entry keyEntry = file.m_CurKeyEntry;
    if (isKey)
        keyEntry = {static_cast<uint32_t>(file.m_nDataPackets), static_cast<uint16_t>(packets)};
    const int64_t now = m_sourceTime.value_or(file.m_nCurVideoTime);
    const uint32_t time = inMilliseconds(now);
    const size_t indexed = file.m_Index_Entry.size();
    while (!isStream() && time > 1000 * file.m_Index_Entry.size())
        file.m_Index_Entry.push_back(keyEntry);

    const uint8_t stream = isKey ? 0x81 : 0x01;
    if (!writeFrame(out, headerSize, {stream, file.m_nVFrameNum, time, bytes})) {
        file.m_Index_Entry.resize(indexed);
        return SG_ERR_MEMORY_OUT;
    }
    if (begun) file.m_header = std::move(begun);
    if (isKey && frame.frame_rate) file.rate = frameRateOf(frame);
    file.m_CurKeyEntry = keyEntry;
    file.m_nPlayDuration = time;
    file.m_nCurVideoTime = now + static_cast<int64_t>(file.pictureSteps.next(file.rate));
    ++file.m_nVFrameNum;
    return SG_ERR_NOERR;
}

int CAsfPacket::InputAudioData(const SGFrameInfo& frame) {
    File& file = m_file;
    const Avi_WaveFormat format = waveFormat(frame);
    if (!format.wFormatTag) return SG_ERR_NOERR;
    if (!file.m_header) {
        if (isStream()) file.m_audio = format;
        return drop();
    }
    std::optional<Avi_WaveFormat>& told = file.m_header->audio;
    if (told && !fits(*told, frame)) return SG_ERR_NOERR;
    uint8_t* const out = m_outBuffer.room(asfPacketCount(frame.frame_size) * kAsfPacketSize);
    if (!out) return SG_ERR_MEMORY_OUT;
    SoundClock clock = file.m_soundClock;
    const uint32_t time = inMilliseconds(clock.next(m_sourceTime));
    if (!writeFrame(out, 0, {0x82, file.m_nAFrameNum, time, bytesOf(frame)}))
        return SG_ERR_MEMORY_OUT;
    file.m_soundClock = clock;
    ++file.m_nAFrameNum;
    if (!told) {
        told = format;
        Deliver(file.m_header->write(), SeekOrigin::Begin);  // a file that breaks off has its sound
    }
    stepAudioTime(*told, frame.frame_size);
    return SG_ERR_NOERR;
}

void CAsfPacket::stepAudioTime(const Avi_WaveFormat& format, uint64_t frameSize) {
    File& file = m_file;
    const uint32_t bytesPerSec = bytesPerSecond(format);
    if (!isPcm(format) && !isG711(format))
        file.m_soundClock.moveTo(file.m_nCurVideoTime);
    else if (bytesPerSec)
        file.m_soundClock.add(file.soundSteps.next(frameSize * kTicksPerSecond, bytesPerSec));
}

// Lays the frame's packets out behind the header, if there is one, and delivers both.
bool CAsfPacket::writeFrame(uint8_t* out, size_t headerSize, const AsfFrame& frame) {
    uint8_t* const end = writeAsfPackets(out + headerSize, frame);
    if (!Append({out, end}, m_file.m_nFileOffset)) return false;
    m_file.m_nDataPackets += asfPacketCount(frame.bytes.size());
    return true;
}

int CAsfPacket::CreateTailer(const SGTailerInfo*, unsigned) {
    File& file = m_file;
    if (isStream() || !file.m_header) return SG_ERR_NOERR;
    const auto count = static_cast<uint32_t>(file.m_Index_Entry.size());
    const size_t entriesSize = count * sizeof(Index_Entry);
    Asf_Simple_Index index{.fileId = kAsfFileId,
                           .interval = 10000000,  // a second
                           .maxPacketCount = 41960,
                           .count = count};
    index.object.size += entriesSize;
    uint8_t* const out = m_outBuffer.room(index.object.size);
    if (!out) return SG_ERR_MEMORY_OUT;
    writeBytes(writeLe(out, index), file.m_Index_Entry.data(), entriesSize);
    Append({out, index.object.size}, file.m_nFileOffset);

    AsfHeader& header = *file.m_header;
    header.file.fileSize = file.m_nFileOffset;
    header.file.playDuration = header.file.sendDuration = uint64_t{file.m_nPlayDuration} * 10000;
    header.file.dataPackets = header.data.dataPackets = file.m_nDataPackets;
    header.data.object.size = sizeof header.data + file.m_nDataPackets * kAsfPacketSize;
    Deliver(header.write(), SeekOrigin::Begin);
    return SG_ERR_NOERR;
}

}  // namespace Norvale::Avpack
