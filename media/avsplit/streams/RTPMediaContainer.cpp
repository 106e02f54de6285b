#include "media/avsplit/streams/RTPMediaContainer.h"

#include <algorithm>
#include <new>
#include <utility>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"

namespace Norvale::Avsplit {

void CRTPMediaContainer::Push(const RtpPacket& packet, IFrameCallBack& receiver) {
    const uint16_t expected = static_cast<uint16_t>(m_sequence.value_or(0) + 1);
    const bool isGap = settings.discardFlag && m_sequence && packet.sequence != expected;
    if (isGap) m_sequenceDisorder = true;
    m_sequence = packet.sequence;
    // The packet that ends a picture may be lost, and some senders mark none.
    if (!m_decodeDone && packet.timeStamp != m_timeStamp && EndsBefore(packet.payload)) {
        Decode(receiver);
        std::swap(m_buffer, m_former);
        m_sequenceDisorder = isGap;
        m_isMarked = false;
    }
    m_isMarked |= packet.isLast;
    m_timeStamp = packet.timeStamp;
    // What never ends is no frame.
    if (m_decodeDone || m_buffer->size() > kLongestFrame) Clear();
    m_decodeDone = false;
    if (!packet.payload.empty()) Collect(packet.payload);
}

void CRTPMediaContainer::Decode(IFrameCallBack& receiver) {
    if (m_buffer->size() == 0) return;
    SP_FRAME_INFO frame{};
    frame.framePointer = frame.streamPointer = m_buffer->data();
    frame.frameLen = frame.streamLen = m_buffer->size();
    if (!Describe(frame)) return;
    frame.streamType = SP_STREAM_TYPE_RTP;
    frame.curChannel = static_cast<uint8_t>(settings.channelId);
    frame.frameSeq = ++m_frameSequenceNumber;
    m_decodeDone = true;
    if (!m_sequenceDisorder) receiver.OnFrame(&frame);
    m_sequenceDisorder = false;
}

void CRTPMediaContainer::Append(std::span<const uint8_t> bytes) {
    if (bytes.empty()) return;
    if (m_buffer->AppendBuffer(bytes.data(), static_cast<int>(bytes.size())) != SP_SUCCESS)
        throw std::bad_alloc();
}

std::span<const uint8_t> CRTPMediaContainer::Collected() const {
    return {m_buffer->data(), static_cast<size_t>(m_buffer->size())};
}

namespace {

class CRTPAudioContainer : public CRTPMediaContainer {
  public:
    explicit CRTPAudioContainer(long encodeType) : m_encodeType(static_cast<int>(encodeType)) {}
    bool IsImmediate() const override { return true; }

  protected:
    bool Describe(SP_FRAME_INFO& frame) override {
        frame.frameType = SP_FRAME_TYPE_AUDIO;
        frame.frameEncodeType = m_encodeType;
        frame.samplesPerSec = static_cast<int>(settings.audioSampleRate);
        frame.channels = static_cast<int>(settings.audioChannels);
        frame.totalChannels = static_cast<uint8_t>(settings.channelCount);
        const long rate = settings.audioSampleRate;
        if (rate) frame.timeStamp = static_cast<int>(PassedTime() * 1000 / rate);
        return true;
    }

  private:
    const int m_encodeType;
};

class CRTPVideoH264Container : public CRTPMediaContainer {
  protected:
    void Collect(std::span<const uint8_t> payload) override {
        if (Collected().empty()) m_containFrameContent = false;
        switch (payload[0] & 0x1F) {
            case kAggregation:
                return CollectSeveral(payload.subspan(1));
            case kFragment:
                return CollectFragment(payload);
            default:
                BeginUnit(payload[0]);
                Append(payload.subspan(1));
        }
    }
    bool EndsBefore(std::span<const uint8_t> payload) const override {
        const size_t unit = !payload.empty() && (payload[0] & 0x1F) == kFragment;
        if (!m_containFrameContent || Collected().empty() || payload.size() < unit + 2)
            return false;
        if (unit && !(payload[1] & 0x80)) return false;  // a unit goes on
        const bool isFirstSlice = payload[unit + 1] & 0x80;
        return isFirstSlice || !isSlice(payload[unit]);
    }
    bool MayEnd() const override { return !m_isUnitCut; }

    bool Describe(SP_FRAME_INFO& frame) override {
        if (!m_containFrameContent) return false;  // parameter sets wait for their picture
        m_containFrameContent = false;
        const auto size = static_cast<unsigned>(frame.streamLen);
        m_parser.Parse(frame.streamPointer, size, frame);
        frame.frameType = SP_FRAME_TYPE_VIDEO;
        frame.frameSubType = m_parser.GetFrameSubType(frame.streamPointer, size);
        frame.frameEncodeType = m_parser.GetEncodeType();
        frame.timeStamp = static_cast<int>(PassedTime() / 90);
        return true;
    }

  private:
    enum { kAggregation = 24, kFragment = 28 };  // STAP-A, FU-A

    static bool isSlice(uint8_t header) { return (header & 0x1F) == 1 || (header & 0x1F) == 5; }

    void BeginUnit(uint8_t header) {
        if (isSlice(header)) m_containFrameContent = true;
        m_isUnitCut = false;
        const uint8_t front[] = {0, 0, 0, 1, header};
        Append(front);
    }

    void CollectFragment(std::span<const uint8_t> payload) {
        if (payload.size() < 2) return;
        const bool isStart = payload[1] & 0x80;
        if (isStart) BeginUnit(static_cast<uint8_t>((payload[0] & 0xE0) | (payload[1] & 0x1F)));
        m_isUnitCut = !(payload[1] & 0x40);
        Append(payload.subspan(2));
    }

    // Small units, each behind its 16-bit length.
    void CollectSeveral(std::span<const uint8_t> units) {
        while (units.size() > 2) {
            const size_t size = Media::readBe16(units.data());
            units = units.subspan(2);
            if (size == 0 || size > units.size()) return;
            BeginUnit(units[0]);
            Append(units.subspan(1, size - 1));
            units = units.subspan(size);
        }
    }

    CH264ESParser m_parser;
    bool m_containFrameContent = false;  // a slice has come
    bool m_isUnitCut = false;            // the rest of the last unit is still to come
};

class CRTPVideoMpeg4Container : public CRTPMediaContainer {
  protected:
    void Collect(std::span<const uint8_t> payload) override {
        constexpr uint8_t kPicture[] = {0, 0, 1, 0xB6};
        if (Collected().empty()) m_hasPicture = false;
        m_hasPicture |= std::search(payload.begin(), payload.end(), std::begin(kPicture),
                                    std::end(kPicture)) != payload.end();
        Append(payload);
    }
    bool EndsBefore(std::span<const uint8_t> payload) const override {
        constexpr uint8_t kStartCode[] = {0, 0, 1};
        return m_hasPicture && !Collected().empty() &&
               std::ranges::equal(payload.first(std::min<size_t>(payload.size(), 3)), kStartCode);
    }
    bool Describe(SP_FRAME_INFO& frame) override {
        const auto size = static_cast<unsigned>(frame.streamLen);
        m_parser.Parse(frame.streamPointer, size, frame);
        frame.frameType = SP_FRAME_TYPE_VIDEO;
        frame.frameSubType = m_parser.GetFrameSubType(frame.streamPointer, size);
        frame.frameEncodeType = m_parser.GetEncodeType();
        return true;
    }

  private:
    CMPEG4ESParser m_parser;
    bool m_hasPicture = false;
};

class CRTPVideoJpegContainer : public CRTPMediaContainer {
  protected:
    bool Describe(SP_FRAME_INFO& frame) override {
        constexpr uint16_t kStart = 0xFFD8, kEnd = 0xFFD9, kStartOfFrame = 0xFFC0;
        const std::span<const uint8_t> bytes = Collected();
        for (size_t at = 0; at + 9 <= bytes.size();) {
            const uint16_t marker = Media::readBe16(&bytes[at]);
            if (marker == kStartOfFrame) {
                frame.frameType = SP_FRAME_TYPE_VIDEO;
                frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME;
                frame.frameEncodeType = SP_ENCODE_VIDEO_JPEG;
                frame.height = Media::readBe16(&bytes[at + 5]);
                frame.width = Media::readBe16(&bytes[at + 7]);
                return true;
            }
            at += 2;
            if (marker != kStart && marker != kEnd) at += Media::readBe16(&bytes[at]);
        }
        return false;
    }
};

class CRTPOthersContainer : public CRTPMediaContainer {
  protected:
    bool Describe(SP_FRAME_INFO& frame) override {
        frame.frameType = SP_FRAME_TYPE_DATA;
        return true;
    }
};

}  // namespace

std::unique_ptr<CRTPMediaContainer> CRTPMediaContainer::CreateMediaContainer(long encodeType) {
    switch (encodeType) {
        case SP_ENCODE_VIDEO_MPEG4:
            return std::make_unique<CRTPVideoMpeg4Container>();
        case SP_ENCODE_VIDEO_HI_H264:
        case SP_ENCODE_VIDEO_NV_H264:
            return std::make_unique<CRTPVideoH264Container>();
        case SP_ENCODE_VIDEO_JPEG:
            return std::make_unique<CRTPVideoJpegContainer>();
    }
    // Some numbers mean a video encoding as well: here they are sound.
    const bool isAudio =
        (encodeType >= SP_ENCODE_AUDIO_PCM && encodeType <= SP_ENCODE_AUDIO_PCM16) ||
        encodeType == SP_ENCODE_AUDIO_G711U ||
        (encodeType >= SP_ENCODE_AUDIO_G723 && encodeType <= SP_ENCODE_AUDIO_MP3);
    if (isAudio) return std::make_unique<CRTPAudioContainer>(encodeType);
    return std::make_unique<CRTPOthersContainer>();
}

}  // namespace Norvale::Avsplit
