#pragma once

#include <memory>
#include <optional>

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/streams/RtpPacket.h"
#include "media/avsplit/tools/DynamicBuffer.h"

namespace Norvale::Avsplit {

// Collects the payloads of RTP packets until they are a frame. One class for each kind of payload;
// what they collect is good until the next packet.
class CRTPMediaContainer {
  public:
    // What only the caller knows.
    struct Settings {
        long audioSampleRate = 0;
        long audioChannels = 0;
        long channelCount = 0;
        long channelId = 0;
        long discardFlag = 0;  // frames with a gap are dropped
    };

    // For an encoding; there is one for any.
    static std::unique_ptr<CRTPMediaContainer> CreateMediaContainer(long encodeType);

    virtual ~CRTPMediaContainer() = default;
    // The receiver gets the frame in front of the packet where nothing else told its end.
    void Push(const RtpPacket& packet, IFrameCallBack& receiver);
    void Decode(IFrameCallBack& receiver);
    // The input has ended, and with it a picture whose end nothing marks.
    void Flush(IFrameCallBack& receiver) {
        if (!m_isMarked && !m_decodeDone && MayEnd()) Decode(receiver);
    }
    // Drops what was collected.
    void Clear() { m_buffer->Clear(); }
    // The same where the input goes on at another place, which is no gap.
    void Restart() {
        Clear();
        m_sequence.reset();
        m_sequenceDisorder = false;
    }
    // Whether each packet is a frame.
    virtual bool IsImmediate() const { return false; }

    Settings settings;

  protected:
    virtual void Collect(std::span<const uint8_t> payload) { Append(payload); }
    // Whether what was collected is a picture, be it whole or not, and this belongs to the next one
    // if it has another time. Some senders give each packet of a picture its own.
    virtual bool EndsBefore(std::span<const uint8_t> /*payload*/) const { return false; }
    // Whether it may be whole as it is.
    virtual bool MayEnd() const { return true; }
    // Says what the collected bytes are; false when more must come.
    virtual bool Describe(SP_FRAME_INFO& frame) = 0;

    void Append(std::span<const uint8_t> bytes);
    std::span<const uint8_t> Collected() const;
    // The time since the first frame, in the stream's own clock.
    int64_t PassedTime() {
        const int64_t now = m_clock.next(m_timeStamp);
        if (!m_begin) m_begin = now;
        return now - *m_begin;
    }

  private:
    using Buffer = std::unique_ptr<CDynamicBuffer>;
    Buffer m_buffer = std::make_unique<CDynamicBuffer>();
    Buffer m_former = std::make_unique<CDynamicBuffer>();  // of a frame that may be in use
    bool m_decodeDone = false;                             // the collected frame is handed out
    bool m_isMarked = true;                                // the end of the last frame that ended
    std::optional<uint16_t> m_sequence;
    bool m_sequenceDisorder = false;
    uint32_t m_timeStamp = 0;
    EndlessClock<32> m_clock;
    std::optional<int64_t> m_begin;  // of the first frame
    int m_frameSequenceNumber = 0;
};

}  // namespace Norvale::Avsplit
