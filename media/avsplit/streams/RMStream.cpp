#include "media/avsplit/streams/RMStream.h"

#include <algorithm>
#include <new>

#include "media/avsplit/framework/LogicData.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using Media::fourcc;
using Media::readBe16;
using Media::readBe32;

constexpr int kChunkHead = 10;
constexpr int kDataHead = 18;
constexpr int kPacketHead = 12;

// The head of a piece of RealVideo.
struct Piece {
    enum Kind { kPart = 0, kWhole = 1, kLastPart = 2, kOneOfSeveral = 3 };

    Kind kind;
    int64_t pictureSize = 0;  // of the whole picture
    size_t headSize = 0;

    explicit Piece(std::span<const uint8_t> bytes) : kind(static_cast<Kind>(bytes[0] >> 6)) {
        headSize = kind == kOneOfSeveral ? 1 : 2;
        if (kind != kWhole) {
            pictureSize = takeNumber(bytes);
            takeNumber(bytes);
            ++headSize;  // the picture's number
        }
        if (headSize > bytes.size()) headSize = bytes.size();
        if (kind == kWhole) pictureSize = static_cast<int64_t>(bytes.size() - headSize);
    }

    bool endsPicture() const { return kind != kPart; }
    // Whether such a piece can stand behind another one, in this many bytes.
    bool fits(size_t size) const {
        const auto data = static_cast<int64_t>(size - headSize);
        return kind != kWhole && data > 0 &&
               (kind == kOneOfSeveral ? pictureSize <= data : pictureSize >= data);
    }

  private:
    // 14 or 30 bits.
    uint32_t takeNumber(std::span<const uint8_t> bytes) {
        const size_t at = headSize;
        const bool isShort = at < bytes.size() && bytes[at] & 0x40;
        headSize += isShort ? 2 : 4;
        if (headSize > bytes.size()) return 0;
        return isShort ? readBe16(&bytes[at]) & 0x3FFFu : readBe32(&bytes[at]) & 0x3FFFFFFFu;
    }
};

// Whether such bytes can be a packet's head. Headers of other versions are passed over by their
// size.
bool isPacketHead(const uint8_t* head, int lastVersion) {
    return readBe16(head) <= lastVersion && readBe16(head + 2) >= kPacketHead;
}

// Behind damage or a jump: moves `at` to the first place where two packets follow one another.
// False: there is none yet, and from `at` on the bytes are needed again.
bool findPacket(CLogicData& window, int& at) {
    constexpr int kMostStreams = 32;
    auto isPacket = [](const uint8_t* head) {
        return isPacketHead(head, 0) && readBe16(head + 4) < kMostStreams;
    };
    for (; const uint8_t* head = window.GetData(at, kPacketHead); ++at) {
        if (!isPacket(head)) continue;
        const int next = at + readBe16(head + 2);
        const uint8_t* nextHead = window.GetData(next, kPacketHead);
        if (!nextHead && !window.AtEnd()) return false;
        if (nextHead ? isPacket(nextHead) : next == window.Size()) return true;
    }
    return false;
}

enum PacketEnd { kNotThere, kRight, kWrong };

// Whether a packet ends where it says. A long one is checked by what follows it: with a wrong size
// it would take many others along.
PacketEnd endOf(CLogicData& window, int packet, int size) {
    constexpr int kLong = 4096;
    if (size > window.Size() - packet) return window.AtEnd() ? kWrong : kNotThere;
    if (size <= kLong) return kRight;
    const uint8_t* next = window.GetData(packet + size, kPacketHead);
    if (!next) return window.AtEnd() ? kRight : kNotThere;
    if (isPacketHead(next, 1)) return kRight;
    int inner = packet + kPacketHead;  // without one in it, it is the last
    return findPacket(window, inner) && inner < packet + size ? kWrong : kRight;
}

}  // namespace

struct CRMStream::Packet {
    std::span<uint8_t> payload;
    int timeStamp;
    bool isKey;
};

int CRMStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_copies.Clear();
    return window->KeepFrom(ReadPackets(*window, *receiver));
}

int CRMStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    window->JoinSaved();
    ReadPackets(*window, *receiver);
    window->DropSaved();
    return SP_SUCCESS;
}

// Returns from where on the bytes are needed again.
int CRMStream::ReadPackets(CLogicData& window, IFrameCallBack& receiver) {
    int at = m_bHasPreParsed ? 0 : PreParse(window);
    while (m_bHasPreParsed) {
        if (m_isLost) m_isLost = !findPacket(window, at);
        const uint8_t* head = window.GetData(at, kPacketHead);
        if (!head || m_isLost) break;
        const int size = readBe16(head + 2);
        const PacketEnd end = isPacketHead(head, 1) ? endOf(window, at, size) : kWrong;
        if (end == kNotThere) break;
        if (end == kWrong) {
            ClearInsideMemory();
            continue;
        }
        uint8_t* bytes = window.GetData(at, size);
        if (!bytes) break;
        const int version = readBe16(bytes), stream = readBe16(bytes + 4);
        const Packet packet{{bytes + kPacketHead, bytes + size},
                            static_cast<int>(readBe32(bytes + 6)),
                            (bytes[11] & 2) != 0};
        window.SetKeyPos(at + kPacketHead, at);
        if (version == 0 && stream == 0) ReadVideo(packet, receiver);
        if (version == 0 && stream == 1) ReadAudio(packet, receiver);
        at += size;
    }
    return at;
}

// Reads the chunks in front of the packets; returns where to go on.
int CRMStream::PreParse(CLogicData& window) {
    int at = 0;
    while (const uint8_t* start = window.GetData(at, 4)) {
        const uint32_t id = readBe32(start);
        const bool isChunk = id == fourcc(".RMF") || id == fourcc("PROP") || id == fourcc("CONT") ||
                             id == fourcc("INDX") || id == fourcc("MDPR");
        if (id == fourcc("DATA")) {
            if (!window.IsParameterValid(at, kDataHead)) break;
            m_bHasPreParsed = true;
            m_isLost = false;
            return at + kDataHead;
        }
        if (!isChunk) {
            ++at;
            continue;
        }
        const uint8_t* head = window.GetData(at, kChunkHead);
        if (!head) break;
        // Of another version only the head is known.
        const int version = readBe16(head + 8), known = id == fourcc(".RMF") ? 1 : 0;
        const bool hasVersion = id != fourcc("CONT") && id != fourcc("INDX");
        int64_t size = std::max<int64_t>(readBe32(head + 4), kChunkHead);
        if (hasVersion && version != known) size = kChunkHead;
        if (size > kLongestFrame) size = kChunkHead;
        if (size > window.Size() - at) break;
        const uint8_t* chunk = window.GetData(at, static_cast<int>(size));
        if (!chunk) break;
        if (id == fourcc("MDPR") && version == known)
            m_header.ReadMediaProperties({chunk, static_cast<size_t>(size)});
        at += static_cast<int>(size);
    }
    return at;
}

void CRMStream::ReadAudio(const Packet& packet, IFrameCallBack& receiver) {
    SP_FRAME_INFO frame{};
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.streamType = GetType();
    frame.framePointer = frame.streamPointer = packet.payload.data();
    frame.frameLen = frame.streamLen = static_cast<int>(packet.payload.size());
    frame.frameEncodeType = m_header.audioEncodeType;
    frame.samplesPerSec = m_header.sampleRate;
    frame.bitsPerSample = m_header.sampleDepth;
    frame.channels = m_header.channels;
    frame.extDataPtr = m_header.audioExtraData.data();
    frame.extDataLen = static_cast<uint32_t>(m_header.audioExtraData.size());
    frame.timeStamp = packet.timeStamp;
    frame.frameSeq = ++m_nAudioFrameNumber;
    receiver.OnFrame(&frame);
}

void CRMStream::ReadVideo(const Packet& packet, IFrameCallBack& receiver) {
    std::span<const uint8_t> rest = packet.payload;
    while (!rest.empty()) {
        const Piece piece(rest);
        rest = rest.subspan(piece.headSize);
        const bool isEndless = m_videoFrame.size() > kLongestFrame;
        if (piece.kind == Piece::kWhole || isEndless) m_videoFrame.Clear();
        size_t size = rest.size();
        if (piece.endsPicture()) {  // perhaps another one begins behind it
            const int64_t missing = piece.pictureSize - m_videoFrame.size();
            if (missing > 0 && missing < std::ssize(rest)) {
                const auto next = rest.subspan(static_cast<size_t>(missing));
                if (Piece(next).fits(next.size())) size -= next.size();
            }
        }
        if (size && m_videoFrame.AppendBuffer(rest.data(), static_cast<int>(size)) != SP_SUCCESS)
            throw std::bad_alloc();
        rest = rest.subspan(size);
        if (piece.endsPicture()) DeliverPicture(packet, piece.pictureSize, receiver);
    }
}

void CRMStream::DeliverPicture(const Packet& packet, int64_t length, IFrameCallBack& receiver) {
    SP_FRAME_INFO frame{};
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameSubType =
        packet.isKey ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    frame.streamType = GetType();
    frame.frameLen = frame.streamLen = m_videoFrame.size();
    frame.framePointer = frame.streamPointer =
        m_copies.InsertBuffer(m_videoFrame.data(), m_videoFrame.size());
    if (!frame.framePointer && frame.frameLen) throw std::bad_alloc();
    if (frame.frameLen != length) frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
    frame.frameEncodeType = m_header.videoEncodeType;
    frame.width = m_header.width;
    frame.height = m_header.height;
    frame.frameRate = m_header.frameRate ? m_header.frameRate : 25;
    frame.timeStamp = packet.timeStamp;
    frame.frameSeq = ++m_nVideoFrameNumber;
    m_videoFrame.Clear();
    receiver.OnFrame(&frame);
}

}  // namespace Norvale::Avsplit
