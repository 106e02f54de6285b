#include "media/avsplit/streams/AVIStream.h"

#include <algorithm>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/H265ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using namespace Media;

constexpr int kChunkHead = sizeof(Avi_Chunk);
constexpr int kListHead = sizeof(Avi_List);

// Identifiers as the scan reads them.
constexpr int idOf(const char (&text)[5]) {
    return static_cast<int>(fourcc(text));
}

bool isDigit(int character) {
    return character >= '0' && character <= '9';
}

enum class Chunk { kOther, kPicture, kKeyPicture, kSound, kIndex };

// By the identifier: the stream's number and what the chunk holds, or "ix" and the number.
Chunk kindOf(int id) {
    const int front = id >> 16 & 0xFFFF, back = id & 0xFFFF;
    if (front == ('i' << 8 | 'x') && isDigit(back >> 8) && isDigit(back & 0xFF))
        return Chunk::kIndex;
    if (!isDigit(front >> 8) || !isDigit(front & 0xFF)) return Chunk::kOther;
    switch (back) {
        case 'd' << 8 | 'c':
            return Chunk::kPicture;
        case 'd' << 8 | 'b':
            return Chunk::kKeyPicture;
        case 'w' << 8 | 'b':
            return Chunk::kSound;
        default:
            return Chunk::kOther;
    }
}

}  // namespace

int CAVIStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    if (!m_bHasPreParsed) {
        const int at = PreParse(*window);
        if (!m_bHasPreParsed) return window->KeepFrom(at);
        window->SetDelivered(at);
    }
    return CStreamParseBase::ParseData(window, receiver);
}

int CAVIStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    if (!m_bHasPreParsed) {
        window->JoinSaved();
        if (int error = window->KeepFrom(PreParse(*window))) return error;
    }
    return FlushHeldFrames(window, receiver);
}

// Reads the headers; returns where to go on.
int CAVIStream::PreParse(CLogicData& window) {
    int at = 0;
    for (; window.IsParameterValid(at, 4); ++at) {
        const auto id = static_cast<int>(window.GetIntValue(at));
        if (id == 0) at = findNonZero(window, at) - 4;  // recordings may begin with gigabytes of it
        if (kindOf(id) != Chunk::kOther) {              // the stream is joined in the middle
            m_bHasPreParsed = true;
            return at;
        }
        if (id != idOf("LIST")) continue;
        const unsigned char* list = window.GetData(at, kListHead);
        if (!list) return at;
        if (readLe32(list + 8) != riffCode("hdrl")) continue;
        const int64_t size = std::max<int64_t>(readLe32(list + 4) + kChunkHead, kListHead);
        const bool isWhole = size <= window.Size() - at;
        if (!isWhole && size <= kLongestFrame && !window.AtEnd()) return at;
        // A wrong length tells no end.
        const int length = isWhole ? static_cast<int>(size) : FindFrames(window, at) - at;
        if (length == 0) return at;
        list = window.GetData(at, length);
        if (!list) return at;
        m_header = readAviHeader({list + kListHead, static_cast<size_t>(length - kListHead)});
        m_bHasPreParsed = true;
        return at + length;
    }
    return at;
}

// Where the list of the frames begins, by its type; `headers` while it hasn't come. The search goes
// on where it stopped in the pass before.
int CAVIStream::FindFrames(CLogicData& window, int headers) {
    const int searched = headers == 0 ? window.Searched() : 0;
    window.SetSearched(0);
    int at = std::max(headers, searched);
    for (; window.IsParameterValid(at, 4); ++at)
        if (window.GetIntValue(at) == fourcc("movi")) return at;
    if (window.AtEnd() || window.Size() - headers > kLongestFrame) return window.Size();
    window.SetSearched(at);
    return headers;
}

bool CAVIStream::CheckFrameID(int id) {
    // The index of a file that has but one is its end. Another recording may stand behind it.
    if (id == idOf("idx1") && !m_header.goesOn) m_bHasParseOver = true;
    m_nScanID = id;
    if (id == idOf("RIFF")) return true;
    return !m_bHasParseOver && (kindOf(id) != Chunk::kOther || id == idOf("idx1"));
}

bool CAVIStream::IsBorderID(int id) {
    return kindOf(id) != Chunk::kOther || id == idOf("idx1") || id == idOf("LIST") ||
           id == idOf("JUNK") || id == idOf("RIFF");
}

// The headers of another recording. False: they aren't complete yet.
bool CAVIStream::BeginAnew(CLogicData& window, int riff, SP_FRAME_INFO& frame) {
    constexpr int kList = kListHead;  // behind the head of the file
    const unsigned char* head = window.GetData(riff, kList + kListHead);
    if (!head) return false;
    frame.frameLen = kListHead;
    const uint32_t size = readLe32(head + kList + 4);
    if (readLe32(head + 8) != riffCode("AVI ") || readLe32(head + kList + 8) != riffCode("hdrl") ||
        size < kListHead - kChunkHead || size > kLongestFrame)
        return true;
    const int length = kList + kChunkHead + static_cast<int>(size);
    head = window.GetData(riff, length);
    if (!head) return false;
    frame.frameLen = length;
    m_header = readAviHeader({head + kList + kListHead, head + length});
    m_pESParser.reset();
    m_prevIframeInfo = {};
    m_pictureChunks = m_soundChunks = m_soundBytes = 0;
    m_bHasParseOver = false;
    return true;
}

bool CAVIStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (m_nScanID == idOf("RIFF")) return BeginAnew(*window, frameStart, frame);
    const unsigned char* head = window->GetData(frameStart, kChunkHead);
    if (!head) return false;
    const int64_t dataSize = readLe32(head + 4), size = dataSize + kChunkHead;
    const Chunk kind = dataSize ? kindOf(m_nScanID) : Chunk::kOther;
    const bool isFrame = kind != Chunk::kOther && kind != Chunk::kIndex;
    if (dataSize > kLongestFrame) {
        frame.frameLen = kChunkHead;
        if (isFrame) frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
        return true;
    }
    // A frame is checked by what follows it, perhaps behind a filling byte.
    const int behind = isFrame && !window->AtEnd() ? 1 + 4 : 0;
    if (size + behind > window->Size() - frameStart) return false;

    frame.framePointer = window->GetData(frameStart, static_cast<int>(size));
    if (!frame.framePointer) return false;
    frame.streamPointer = frame.framePointer + kChunkHead;
    frame.frameLen = static_cast<int>(size);
    frame.streamLen = static_cast<int>(dataSize);
    frame.streamType = GetType();
    frame.deinterlace = SP_DEINTERLACE_NONE;
    if (kind == Chunk::kSound) BuildAudio(frame);
    if (kind == Chunk::kPicture) frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    if (kind == Chunk::kPicture || kind == Chunk::kKeyPicture)
        frame.frameType = SP_FRAME_TYPE_VIDEO;
    return true;
}

void CAVIStream::BuildVideo(SP_FRAME_INFO& frame) {
    const auto width = static_cast<int>(m_header.picture.biWidth);
    const auto height = static_cast<int>(m_header.picture.biHeight);
    frame.rateValue = m_header.rateValue;
    frame.rateDenominator = m_header.rateDenominator;
    CESParser* parser = VideoParser(frame);
    frame.frameEncodeType = m_header.videoEncodeType;
    if (!parser) {
        if (m_header.videoEncodeType == SP_ENCODE_VIDEO_JPEG)
            frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME;
        frame.width = width;
        frame.height = height;
        frame.frameRate = m_header.frameRate;
        return;
    }
    const auto size = static_cast<unsigned>(frame.streamLen);
    parser->Parse(frame.streamPointer, size, frame);
    const int subType = parser->GetFrameSubType(frame.streamPointer, size);
    if (subType == SP_FRAME_SUB_TYPE_DATA_INVALID) {
        frame.errorFlags = SP_ERROR_FLAGS_DATA_VERIFY;
        return;
    }
    frame.frameSubType = subType;
    if (isKeyFrame(frame)) {
        if (frame.width <= 0 || frame.height <= 0) frame.width = width, frame.height = height;
        // MPEG-4 pictures seldom tell their rate, and the parser then takes the usual one.
        const bool isGuess = m_header.videoEncodeType == SP_ENCODE_VIDEO_MPEG4;
        if (frame.frameRate <= 0 || (isGuess && m_header.frameRate > 0))
            frame.frameRate = m_header.frameRate;
    }
    fillFromKeyFrame(m_prevIframeInfo, frame);
    frame.frameEncodeType = m_header.videoEncodeType;  // also before the first key frame
}

// Where the headers don't name the codec, the first picture does. Null for other codecs.
CESParser* CAVIStream::VideoParser(const SP_FRAME_INFO& frame) {
    if (m_pESParser) return m_pESParser.get();
    int& encodeType = m_header.videoEncodeType;
    if (!encodeType) {
        const auto size = static_cast<unsigned>(frame.streamLen);
        const SP_ES_TYPE found = CESParser::GetESType(frame.streamPointer, size);
        if (found == SP_ES_MPEG4) encodeType = SP_ENCODE_VIDEO_MPEG4;
        if (found == SP_ES_H264) encodeType = SP_ENCODE_VIDEO_HI_H264;
    }
    if (encodeType == SP_ENCODE_VIDEO_MPEG4) m_pESParser = std::make_unique<CMPEG4ESParser>();
    if (encodeType == SP_ENCODE_VIDEO_HI_H264) m_pESParser = std::make_unique<CH264ESParser>();
    if (encodeType == SP_ENCODE_VIDEO_NV_H265) m_pESParser = std::make_unique<CH265ESParser>();
    return m_pESParser.get();
}

void CAVIStream::BuildAudio(SP_FRAME_INFO& frame) const {
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    if (!m_header.sound) {  // the headers were missed
        frame.frameEncodeType = SP_ENCODE_AUDIO_PCM16;
        frame.samplesPerSec = 8000;
        frame.channels = 1;
        frame.bitsPerSample = 16;
        return;
    }
    const Avi_WaveFormat& sound = *m_header.sound;
    frame.frameEncodeType = m_header.audioEncodeType;
    frame.samplesPerSec = static_cast<int>(sound.nSamplesPerSec);
    frame.channels = sound.nChannels;
    frame.bitsPerSample = sound.wBitsPerSample;
    if (!sound.wBitsPerSample)
        frame.bitsPerSample =
            m_header.sampleSize <= 7 ? static_cast<int>(m_header.sampleSize) * 8 : 16;
}

void CAVIStream::FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (frame.frameType == SP_FRAME_TYPE_UNKNOWN) return;
    const int end = frameStart + frame.frameLen;
    // A filling byte may follow.
    if (!IsBorderAt(*window, end) && !IsBorderAt(*window, end + 1))
        frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
}

// Only now it is sure which bytes are the picture's: any number of chunks may claim the same.
void CAVIStream::DoCallBack(SP_FRAME_INFO* frame) {
    if (frame->frameType == SP_FRAME_TYPE_UNKNOWN) {  // an index, or an empty chunk
        const bool isEmpty = frame->frameLen == kChunkHead && frame->framePointer;
        const Chunk kind = isEmpty ? kindOf(readBe32(frame->framePointer)) : Chunk::kOther;
        if (kind == Chunk::kPicture || kind == Chunk::kKeyPicture) ++m_pictureChunks;
        return;
    }
    const bool isVideo = frame->frameType == SP_FRAME_TYPE_VIDEO;
    if (isVideo) BuildVideo(*frame);
    if (frame->errorFlags != SP_ERROR_FLAGS_DATA_VERIFY) {
        frame->frameSeq = isVideo ? m_nVideoFrameSeq++ : m_nAudioFrameSeq++;
    }
    Told told(*frame);
    if (isVideo) {
        told.decoded = m_header.pictureClock.timeOf(m_pictureChunks++);
    } else {
        const uint32_t size = m_header.sampleSize;
        told.shown = m_header.soundClock.timeOf(size ? m_soundBytes / size : m_soundChunks);
        m_soundBytes += static_cast<uint32_t>(frame->streamLen);
        ++m_soundChunks;
    }
    m_pFrameCallBack->OnToldFrame(frame, told);
}

}  // namespace Norvale::Avsplit
