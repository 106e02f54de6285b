#pragma once

#include <optional>
#include <vector>

#include "media/avpack/core/Package.h"
#include "media/avpack/core/WorkBuffer.h"

namespace Norvale::Avpack {

// What a user may set, at any time.
struct RtpSettings {
    uint32_t maxPacketSize = 0;  // of a packet with its length prefix; 0: 1000
    uint32_t timestamp = 0;      // at which the stream begins
    uint32_t ssrc = 0;
    uint32_t audioSample = 0;  // the clock rate of sound
    uint32_t payloadType = 0;
    uint32_t outputAll = 0;  // 1: one callback for all packets of a frame

    uint32_t packetSize() const { return maxPacketSize ? maxPacketSize : 1000; }
};

// Cuts frames into RTP packets (RFC 3550; H.264 by RFC 6184), each behind its length, so that they
// can go straight onto a stream connection. A user's own bytes may stand in front of that.
class CRtpPacket final : public CPackage {
  public:
    CRtpPacket(unsigned type, const SGCreateParam* param);

    int Init() override { return SG_ERR_NOERR; }
    int Deinit() override { return SG_ERR_NOERR; }
    int CreateHeader(const SGHeaderInfo* header, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, unsigned flags) override;
    int InputData(const SGFrameInfo* frame, Memory::CPacket& packet) override;
    int CreateTailer(const SGTailerInfo* tailer, unsigned flags) override;

    // The header extension that every packet carries; null takes it away.
    int SetParam(const void* data, int length) override;
    int GetParam(const void*& data, int& length) override;
    // The bytes in front of every packet; null takes them away. At most 127: false for more.
    bool AppendHeader(const void* data, size_t length);
    std::span<const uint8_t> GetHeader() const { return m_userDefinedData; }

    RtpSettings& settings() { return m_settings; }
    uint16_t sequenceNumber() const { return m_nSeqNumber; }  // of the last packet
    void setNextSequenceNumber(uint16_t number) {
        m_nSeqNumber = static_cast<uint16_t>(number - 1);
    }

  private:
    // Where pictures or sound have got to.
    struct Clock {
        std::optional<uint32_t> m_timeStamp;            // none before the first frame
        std::optional<uint32_t> m_nTimestampPrevFrame;  // as the frame told it, in ms
        int64_t m_now = 0;                              // since the stream began, in 90 kHz ticks
        int64_t m_rest = 0;                             // what is left of a tick of the time stamp

        void moveTo(int64_t now, uint32_t perSecond);
        int64_t stepTo(uint32_t time);
    };
    class Packets;

    int write(const SGFrameInfo& frame, std::span<uint8_t> out);
    static bool cutH264(std::span<const uint8_t> frame, Packets& packets);
    static bool cutPlain(std::span<const uint8_t> frame, Packets& packets);
    void deliver(std::span<const uint8_t> packets);

    RtpSettings m_settings;
    std::vector<uint8_t> m_externalExtensionData;
    std::vector<uint8_t> m_userDefinedData;
    uint16_t m_nSeqNumber = 0;
    Clock m_pictures, m_sound;       // private data goes with the pictures
    std::optional<int64_t> m_begin;  // the source's time of the first frame, if it tells
    size_t m_nPackLen = 0;           // bytes written for the last frame
    WorkBuffer m_buffer;
};

}  // namespace Norvale::Avpack
