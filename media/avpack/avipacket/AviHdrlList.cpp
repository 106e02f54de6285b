#include "media/avpack/avipacket/AviHdrlList.h"

#include <algorithm>
#include <iterator>

#include "media/avpack/core/VideoCodecs.h"
#include "media/avpack/tools/EnumMap.h"
#include "media/avpack/tools/StreamFormat.h"
#include "media/common/Bytes.h"

namespace Norvale::Avpack {

using namespace Media;

bool CAviHdrlList::hasStream(const SGFrameInfo& frame) const {
    return (frame.frame_type == SG_FRAME_TYPE_VIDEO && m_VideoStream) ||
           (frame.frame_type == SG_FRAME_TYPE_AUDIO && m_AudioStream &&
            fits(m_AudioStream->format.data, frame));
}

bool CAviHdrlList::canBegin(const SGFrameInfo& frame) const {
    if (frame.frame_type == SG_FRAME_TYPE_VIDEO)
        return frame.frame_sub_type == SG_FRAME_SUB_TYPE_I ||
               frame.frame_encode == SG_ENCODE_VIDEO_JPEG;
    return frame.frame_type == SG_FRAME_TYPE_AUDIO && m_VideoStream && !m_AudioStream &&
           get_codec_id(frame.frame_encode) != 0;
}

void CAviHdrlList::setRate(PictureRate rate) {
    m_VideoStream->header.data.dwScale = rate.seconds;
    m_VideoStream->header.data.dwRate = rate.pictures;
    m_MainHeader.dwMicroSecPerFrame = static_cast<uint32_t>(rate.timeOf(1, 1000000));
}

uint32_t CAviHdrlList::missingPictures(int64_t time) {
    if (!m_VideoStream) {
        m_pictures = {};
        m_pictures.add(time, 0);
        return 0;
    }
    const uint32_t missing = m_pictures.add(time, m_VideoStream->header.data.dwLength);
    setRate(m_pictures.rate());
    return missing;
}

// The headers tell no rate of some encodings. Their sound begins with the pictures and has no gaps
// filled.
int64_t CAviHdrlList::soundGap(int64_t time) const {
    constexpr int64_t kShortest = kTicksPerSecond / 4;
    if (!m_AudioStream || !m_AudioStream->header.data.dwRate) return 0;
    const uint32_t rate = m_AudioStream->header.data.dwRate;
    const auto end = m_soundBegin + static_cast<int64_t>(m_nAudioBytes * kTicksPerSecond / rate);
    const int64_t gap = time - m_pictures.begin().value_or(time) - end;
    return gap > kShortest ? gap : 0;
}

uint64_t CAviHdrlList::missingSound(int64_t time) const {
    const auto gap = static_cast<uint64_t>(soundGap(time));
    if (!gap) return 0;
    const Avi_StreamHeader& sound = m_AudioStream->header.data;
    return gap * sound.dwRate / kTicksPerSecond / sound.dwScale * sound.dwScale;
}

int64_t CAviHdrlList::gapBefore(const SGFrameInfo& frame, std::optional<int64_t> time) const {
    if (!time) return 0;
    if (frame.frame_type != SG_FRAME_TYPE_VIDEO) return soundGap(*time);
    if (!m_VideoStream) return 0;
    PictureGrid pictures = m_pictures;
    return pictures.add(*time, m_VideoStream->header.data.dwLength) * duration(frame);
}

int64_t CAviHdrlList::duration(const SGFrameInfo& frame) const {
    if (frame.frame_type == SG_FRAME_TYPE_VIDEO)
        return static_cast<int64_t>(m_pictures.rate().timeOf(1));
    const uint32_t rate = m_AudioStream ? m_AudioStream->header.data.dwRate : 0;
    return rate ? static_cast<int64_t>(uint64_t{frame.frame_size} * kTicksPerSecond / rate) : 0;
}

uint8_t CAviHdrlList::silence() const {
    const Avi_WaveFormat& format = m_AudioStream->format.data;
    if (isPcm(format)) return format.wBitsPerSample == 8 ? 0x80 : 0;
    return format.wFormatTag == 6 ? 0xD5 : 0xFF;  // A-law and mu-law
}

void CAviHdrlList::beginSoundAt(int64_t time) {
    Avi_StreamHeader& sound = m_AudioStream->header.data;
    m_soundBegin = std::max<int64_t>(time - m_pictures.begin().value_or(time), 0);
    sound.dwStart = static_cast<uint32_t>(static_cast<uint64_t>(m_soundBegin) * sound.dwRate /
                                          (uint64_t{sound.dwScale} * kTicksPerSecond));
}

void CAviHdrlList::InitVideoStreamList(const SGFrameInfo& frame) {
    const uint32_t code = videoCodec(frame.frame_encode).avi;
    Avi_VideoStreamHeader& video = m_VideoStream.emplace();
    video.header.data = {
        .fccType = riffCode("vids"),
        .fccHandler = code,
        .dwScale = 1,
        .dwQuality = ~0u,
        .dwSampleSize = 2,
        .rcFrame = {0, 0, static_cast<uint16_t>(frame.width), static_cast<uint16_t>(frame.heigth)}};
    video.format.data = {.biSize = sizeof video.format.data,
                         .biWidth = frame.width,
                         .biHeight = frame.heigth,
                         .biPlanes = 1,
                         .biBitCount = 24,
                         .biCompression = code,
                         .biSizeImage = frame.width * frame.heigth * 3};
    video.index.head.dwChunkId = kAviChunkIds[kAviVideo];

    if (frame.frame_rate) setRate(frameRateOf(frame));
    m_MainHeader.dwWidth = frame.width;
    m_MainHeader.dwHeight = frame.heigth;
    ++m_MainHeader.dwStreams;
}

void CAviHdrlList::InitAudioStreamList(const SGFrameInfo& frame) {
    const Avi_WaveFormat format = waveFormat(frame);
    const bool hasRate = isPcm(format) || isG711(format);
    // Hosts may tell less than a byte.
    const uint32_t sampleSize = hasRate ? std::max<uint32_t>(format.nBlockAlign, 1) : 2;
    Avi_AudioStreamHeader& audio = m_AudioStream.emplace();
    audio.header.data = {.fccType = riffCode("auds"),
                         .fccHandler = 1,
                         .dwScale = sampleSize,
                         .dwRate = hasRate ? bytesPerSecond(format) : 0,
                         .dwQuality = ~0u,
                         .dwSampleSize = sampleSize};
    std::copy_n(m_VideoStream->header.data.rcFrame, 4, audio.header.data.rcFrame);
    audio.format.data = format;
    audio.index.head.dwChunkId = kAviChunkIds[kAviAudio];
    ++m_MainHeader.dwStreams;
}

void CAviHdrlList::InputFrame(const SGFrameInfo& frame, std::optional<int64_t> sourceTime) {
    const bool isVideo = frame.frame_type == SG_FRAME_TYPE_VIDEO;
    const bool isNew = !hasStream(frame);
    if (isNew) isVideo ? InitVideoStreamList(frame) : InitAudioStreamList(frame);

    if (!isVideo && isNew && sourceTime) beginSoundAt(*sourceTime);
    Avi_StreamHeader& stream = isVideo ? m_VideoStream->header.data : m_AudioStream->header.data;
    ++stream.dwLength;
    if (stream.dwSuggestedBufferSize < frame.frame_size)
        stream.dwSuggestedBufferSize = frame.frame_size;
    if (m_MainHeader.dwSuggestedBufferSize < frame.frame_size)
        m_MainHeader.dwSuggestedBufferSize = frame.frame_size;
    if (!isVideo) {
        m_nAudioBytes += frame.frame_size;
        return;
    }
    m_nVideoBytes += frame.frame_size;
    if (!m_OdmlList) m_MainHeader.dwTotalFrames = stream.dwLength;
    m_MainHeader.dwMaxBytesPerSec =
        static_cast<uint32_t>(stream.dwRate * m_nVideoBytes / stream.dwScale / stream.dwLength);
}

void CAviHdrlList::InputEntry(AviStream stream, const superindex_entry& entry) {
    if (!m_OdmlList) m_OdmlList.emplace();
    if (stream == kAviVideo) m_OdmlList->dwTotalFrames += entry.dwDuration;
    CAviIndxObject& index = stream == kAviVideo ? m_VideoStream->index : m_AudioStream->index;
    index.id = riffCode("indx");
    if (index.head.nEntriesInUse < std::size(index.entries))
        index.entries[index.head.nEntriesInUse++] = entry;
}

CAviHdrlList CAviHdrlList::unfinished() const {
    CAviHdrlList list = *this;
    list.m_MainHeader.dwTotalFrames = 0;
    if (list.m_VideoStream) list.m_VideoStream->header.data.dwLength = 0;
    if (list.m_AudioStream) list.m_AudioStream->header.data.dwLength = 0;
    return list;
}

std::array<uint8_t, CAviHdrlList::kSize> CAviHdrlList::Write() const {
    std::array<uint8_t, kSize> bytes{};
    uint8_t* to = writeLe(bytes.data(), Avi_List{riffCode("LIST"), kSize - 8, riffCode("hdrl")});
    to = writeLe(to, Avi_Record<Avi_MainHeader>{.id = riffCode("avih"), .data = m_MainHeader});
    if (m_VideoStream) to = writeLe(to, *m_VideoStream);
    if (m_AudioStream) to = writeLe(to, *m_AudioStream);
    if (m_OdmlList) to = writeLe(to, *m_OdmlList);
    const auto filler = static_cast<uint32_t>(bytes.data() + kSize - to) - 8;
    writeLe(to, Avi_Chunk{riffCode("JUNK"), filler});
    return bytes;
}

}  // namespace Norvale::Avpack
