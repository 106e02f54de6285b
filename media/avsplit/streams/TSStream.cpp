#include "media/avsplit/streams/TSStream.h"

#include <algorithm>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/H265ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/streams/PictureUnits.h"
#include "media/common/Adts.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using namespace Media;

constexpr int kSync = 0x47;
constexpr int kPacketSize = 188;
constexpr int kIdSize = 4;

// Stream types of video in the program map.
enum VideoType : uint8_t {
    kMpeg2 = 0x02,
    kPrivate = 0x06,  // cameras send H.265 as this
    kMpeg4 = 0x10,
    kH264 = 0x1B,
    kH265 = 0x24,
};

bool isVideo(uint8_t type) {
    return type == kMpeg2 || type == kPrivate || type == kMpeg4 || type == kH264 || type == kH265;
}

bool isAudio(uint8_t type) {
    return type >= 0x80 || audioEncodingOf(type) >= 0;
}

SP_ES_TYPE esTypeOf(uint8_t type) {
    switch (type) {
        case kMpeg2:
            return SP_ES_MPEG2;
        case kMpeg4:
            return SP_ES_MPEG4;
        case kH264:
            return SP_ES_H264;
        default:
            return SP_ES_H265;
    }
}

std::unique_ptr<CESParser> makeParser(SP_ES_TYPE codec) {
    switch (codec) {
        case SP_ES_MPEG4:
            return std::make_unique<CMPEG4ESParser>();
        case SP_ES_H264:
            return std::make_unique<CH264ESParser>();
        case SP_ES_H265:
            return std::make_unique<CH265ESParser>();
        default:
            return nullptr;
    }
}

template <class Byte>
std::span<Byte> behind(std::span<Byte> bytes, size_t count) {
    return bytes.subspan(std::min(count, bytes.size()));
}

}  // namespace

bool CTSStream::CheckFrameID(int id) {
    return static_cast<unsigned>(id) >> 24 == kSync;
}

bool CTSStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    // The sync byte of the next packet has to be seen too, with all of its identifier.
    const int needed = window->AtEnd() ? kPacketSize : kPacketSize + kIdSize;
    frame.framePointer = frame.streamPointer = window->GetData(frameStart, needed);
    frame.frameLen = frame.streamLen = kPacketSize;
    return frame.framePointer != nullptr;
}

void CTSStream::FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    const int next = frameStart + kPacketSize;
    if (window->IsIndexValid(next) && window->GetByte(next) != kSync)
        frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
}

void CTSStream::DoCallBack(SP_FRAME_INFO* frame) {
    if (frame->errorFlags == SP_ERROR_FLAGS_NOERROR)
        OnTsFrame({frame->framePointer, static_cast<size_t>(frame->frameLen)});
}

void CTSStream::DoInit() {
    m_video.frame.Release();
    m_audio.frame.Release();
    m_cutToFrames.ReleaseFrames();
}

int CTSStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (int error = FlushHeldFrames(window, receiver)) return error;
    BuildVideoFrame();
    EndCutting();
    BuildAudioFrame();
    return SP_SUCCESS;
}

void CTSStream::ClearInsideMemory() {
    for (Stream* stream : {&m_video, &m_audio}) {
        stream->frame.Drop();
        stream->hasBegun = false;
    }
    m_cutToFrames.Clear();
    m_isCutting = m_holdsScrambled = false;
    m_begun.reset();
}

void CTSStream::OnTsFrame(std::span<unsigned char> packet) {
    const bool beginsUnit = packet[1] & 0x40;
    const int pid = readBe16(&packet[1]) & 0x1FFF;
    const bool hasPayload = packet[3] & 0x10, hasAdaptation = packet[3] & 0x20;
    if (!hasPayload) return;
    const auto payload = behind(packet, hasAdaptation ? 5 + packet[4] : 4);
    if (payload.empty()) return;

    const bool isMap = std::ranges::find(m_mapPids, pid) != m_mapPids.end();
    if (pid == 0 || isMap) {
        const auto section = behind(payload, beginsUnit ? 1 + payload[0] : 0);
        pid == 0 ? ParsePat(section) : ParsePMT(section);
    } else if (pid == m_video.pid) {
        OnVideo(payload, beginsUnit, packet[3] & 0xC0);
    } else if (pid == m_audio.pid) {
        OnAudio(payload, beginsUnit);
    }
}

// The map of each program.
void CTSStream::ParsePat(std::span<const unsigned char> section) {
    constexpr size_t kHead = 8, kCheck = 4, kEntry = 4;
    if (section.size() < kHead) return;
    const size_t end = std::min<size_t>(section.size(), 3 + (readBe16(&section[1]) & 0xFFF));
    m_mapPids.clear();
    bool isListed = false;
    for (size_t at = kHead; at + kEntry + kCheck <= end; at += kEntry) {
        m_mapPids.push_back(readBe16(&section[at + 2]) & 0x1FFF);
        isListed |= readBe16(&section[at]) == m_program;
    }
    if (!isListed) m_program = -1;
}

// The first stream of each kind is read. Real video goes before private data. Of several programs
// one is read, while there is one, and rather one with video.
void CTSStream::ParsePMT(std::span<const unsigned char> section) {
    constexpr size_t kHead = 12, kCheck = 4, kEntry = 5;
    constexpr uint8_t kTable = 2;
    if (section.size() < kHead || section[0] != kTable) return;
    const size_t end = std::min<size_t>(section.size(), 3 + (readBe16(&section[1]) & 0xFFF));
    struct {
        int pid = -1;
        uint8_t type = 0;
    } video, audio;
    for (size_t at = kHead + (readBe16(&section[10]) & 0xFFF); at + kEntry + kCheck <= end;
         at += kEntry + (readBe16(&section[at + 3]) & 0xFFF)) {
        const uint8_t type = section[at];
        auto& stream = isVideo(type) ? video : audio;
        if (!isVideo(type) && !isAudio(type)) continue;
        if (stream.pid >= 0 && !(stream.type == kPrivate && isVideo(type))) continue;
        stream.pid = readBe16(&section[at + 1]) & 0x1FFF;
        stream.type = type;
    }
    const int program = readBe16(&section[3]);
    const bool isBetter = m_program < 0 || (m_video.pid < 0 && video.pid >= 0);
    if (program != m_program && !isBetter) return;
    m_program = program;
    m_video.pid = video.pid;
    m_video.type = video.type;
    m_audio.pid = audio.pid;
    m_audio.type = audio.type;
}

void CTSStream::Stream::Append(std::span<const unsigned char> payload, bool beginsPes) {
    hasBegun |= beginsPes;
    if (hasBegun) hasBegun = frame.Append(payload);
}

void CTSStream::OnVideo(std::span<unsigned char> payload, bool beginsPes, bool isScrambled) {
    if (beginsPes) {
        const CPESPacket pes(payload);
        m_rate.addPacket(pes, m_video.clock);
        m_begun = m_timer.read(pes);
        m_isScrambled = isScrambled || pes.IsScrambled();
        payload = pes.GetPayloadDataForTS();
    }
    if (payload.empty()) return;
    const std::optional<Told> times = std::exchange(m_begun, {});
    if (times) {
        const SP_ES_TYPE codec = m_codec;
        if (m_isCutting) ChooseParser(payload);
        if (m_codec != codec) EndCutting();
        // What is scrambled has no start codes, and doesn't go on with the last picture.
        BuildVideoFrame(m_isScrambled ? std::span<unsigned char>() : payload);
        // Headers that came in a packet of their own have the time of their picture.
        if (m_video.frame.Bytes().empty() || times->shown) m_video.times = *times;
    }
    if (!m_isCutting) {
        m_video.Append(payload, times.has_value());
        m_holdsScrambled |= m_isScrambled;
    } else if (!m_isScrambled) {
        m_cutToFrames.InsertVideoPayload(payload, times);
    }
}

void CTSStream::OnAudio(std::span<unsigned char> payload, bool beginsPes) {
    if (beginsPes) {
        const CPESPacket pes(payload);
        m_audio.clock = pes.GetClock();
        BuildAudioFrame();
        m_audio.times = m_timer.read(pes);
        payload = pes.GetPayloadDataForTS();
    }
    m_audio.Append(payload, beginsPes);
}

// By the codec that the map names. Another one than before counts once the payload confirms it: the
// maps of some MPEG-4 streams alternate, and may begin with H.264.
void CTSStream::ChooseParser(std::span<const unsigned char> picture) {
    const SP_ES_TYPE told = esTypeOf(m_video.type);
    if (m_codec == told) return;
    const SP_ES_TYPE found =
        CESParser::GetESType(picture.data(), static_cast<unsigned>(picture.size()));
    const bool isFirst = m_codec == SP_ES_UNKOWN;
    if (!isFirst && found != told) return;
    m_codec = told == SP_ES_H264 && found == SP_ES_MPEG4 ? found : told;
    m_pESParser = makeParser(m_codec);
}

// `next`: what the next packet begins with.
void CTSStream::BuildVideoFrame(std::span<const unsigned char> next) {
    const std::span<unsigned char> picture = m_video.frame.Bytes();
    const auto size = static_cast<unsigned>(picture.size());
    if (picture.empty()) return;
    ChooseParser(picture);
    if (m_pESParser && !m_pESParser->IsFullFrame(picture.data(), size)) return;

    SP_FRAME_INFO frame{};
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    if (m_pESParser) {
        m_pESParser->Parse(picture.data(), size, frame);
        frame.frameSubType = m_pESParser->GetFrameSubType(picture.data(), size);
        frame.frameEncodeType = m_pESParser->GetEncodeType();
        if (const int rate = m_pESParser->GetToldRate())
            m_video.times.rate = PictureRate(static_cast<uint32_t>(rate));
    } else if (m_codec == SP_ES_MPEG2) {
        frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG2;
    }
    if (m_pESParser && BeginCutting(frame, next)) return;
    if (m_rate.get() > 0) frame.frameRate = m_rate.get();
    if (frame.frameRate == 0) frame.frameRate = 25;
    fillFromKeyFrame(m_prevIframeInfo, frame);
    Deliver(m_video, frame);
}

// `picture` describes the first one in the packet that was collected. False if that is all of it.
bool CTSStream::BeginCutting(const SP_FRAME_INFO& picture, std::span<const unsigned char> next) {
    if (std::exchange(m_holdsScrambled, false)) return false;
    constexpr int kWholeFrame = 3;  // both fields
    const int codec = picture.frameEncodeType;
    const bool isFrame =
        codec != SP_ENCODE_VIDEO_NV_H264 || picture.pictrueStructure == kWholeFrame;
    std::span<const unsigned char> bytes = m_video.frame.Bytes();
    const int pictures = countPictures(codec, bytes);
    constexpr int kMostPictures = 10'000;  // what claims to be more is damaged
    if (pictures > kMostPictures) return false;
    const bool isOne = pictures <= (isFrame ? 1 : 2);
    const size_t begin = findPicture(codec, bytes);
    if (beginWithinPicture(codec, bytes)) {
        // The input has begun there; or this is private data and no video, of which nothing is
        // known.
        if (picture.frameSubType == SP_FRAME_SUB_TYPE_DATA_INVALID) return false;
        bytes = bytes.subspan(begin);
    } else if (begin == bytes.size() || (isOne && !beginWithinPicture(codec, next))) {
        return false;
    }
    if (!bytes.empty()) {
        m_rate.addPicture(true);  // the others end the one before them
        m_cutToFrames.SetParser(m_pESParser);
        m_cutToFrames.InsertVideoPayload(bytes, m_video.times);
    }
    m_isCutting = !bytes.empty();
    m_video.frame.Drop();
    return true;
}

void CTSStream::EndCutting() {
    m_cutToFrames.FlushBuffer();
    m_isCutting = false;
    m_rate = {};
}

int CTSStream::OnToldFrame(SP_FRAME_INFO* picture, const Told& told) {
    // The cutting begins with what came in front of the last packet.
    m_rate.addPicture(!m_isCutting || m_cutToFrames.IsNextInFront());
    if (m_rate.get() > 0) picture->frameRate = m_rate.get();
    if (picture->frameRate == 0) picture->frameRate = 25;
    fillFromKeyFrame(m_prevIframeInfo, *picture);
    picture->streamType = GetType();
    picture->frameSeq = m_video.frameNumber++;
    picture->timeStamp = m_video.clock.Milliseconds();
    return m_pFrameCallBack->OnToldFrame(picture, m_timer.settle(told));
}

void CTSStream::BuildAudioFrame() {
    const std::span<unsigned char> sound = m_audio.frame.Bytes();
    if (sound.empty()) return;
    const int known = audioEncodingOf(m_audio.type);
    int assumed = std::exchange(m_assumedAudio, int{SP_ENCODE_AUDIO_AAC});
    constexpr int kAc3 = 0x0B77;  // what its frames begin with; several types stand for it
    if (sound.size() > 1 && readBe16(sound.data()) == kAc3) assumed = SP_ENCODE_AUDIO_AC3;
    SP_FRAME_INFO frame{};
    describeSound(audioEncodingOf(sound, known >= 0 ? known : assumed), frame);
    frame.audioBitrate = 16000;
    if (frame.frameEncodeType == SP_ENCODE_AUDIO_AAC && sound.size() >= AdtsHeader::kSize &&
        readBe16(sound.data()) >> 4 == 0xFFF) {
        const AdtsHeader header = AdtsHeader::read(sound.data());
        frame.channels = header.channels;
        if (uint32_t rate = kAacRates[header.rateIndex])
            frame.samplesPerSec = static_cast<int>(rate);
    }
    Deliver(m_audio, frame);
}

void CTSStream::Deliver(Stream& stream, SP_FRAME_INFO& frame) {
    const std::span<unsigned char> bytes = stream.frame.Take();
    frame.framePointer = frame.streamPointer = bytes.data();
    frame.frameLen = frame.streamLen = static_cast<int>(bytes.size());
    frame.streamType = GetType();
    frame.frameSeq = stream.frameNumber++;
    frame.timeStamp = stream.clock.Milliseconds();
    m_pFrameCallBack->OnToldFrame(&frame, m_timer.settle(stream.times));
}

}  // namespace Norvale::Avsplit
