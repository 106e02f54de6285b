#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "media/avsplit/framework/Told.h"

namespace Norvale::Avsplit {

// The clock of a stream, as its last packet with a time has set it: in 90 kHz ticks, of which the
// lower 32 bits count. 0 stands for none.
struct PesClock {
    uint32_t pts = 0;
    uint32_t dts = 0;
    bool hasDecodingTimes = false;  // what tells none is then decoded when it is shown

    // What frames carry as their time.
    int Milliseconds() const { return static_cast<int>(pts / 90); }
};

// One PES packet of a program or transport stream: its bytes from the start code on, as far as they
// are there. Any bytes will do. The packets of MPEG-1 have headers of their own.
class CPESPacket {
  public:
    explicit CPESPacket(std::span<unsigned char> bytes, bool isMpeg1 = false);

    // What lies between the header and the end that the packet tells.
    std::span<unsigned char> GetPayloadDataForPS() const;
    // Everything behind the header: the packet goes on in other pieces.
    std::span<unsigned char> GetPayloadDataForTS() const;

    bool IsScrambled() const { return m_bytes.size() > 6 && m_bytes[6] & 0x30; }
    // When it is to be shown or heard: 33 bits of 90 kHz ticks.
    std::optional<uint64_t> GetPts() const { return GetTime(0); }
    std::optional<uint64_t> GetDts() const { return GetTime(1); }
    // Zero without a time.
    PesClock GetClock() const;
    // Moves the clock on. Returns the pictures per second that this step makes, 0 for a step back,
    // and -1 if the packet brings no new time.
    int GetRate(PesClock& clock) const;

  private:
    void ReadHeader();
    void ReadMpeg1Header();
    std::optional<uint64_t> GetTime(size_t number) const;

    std::span<unsigned char> m_bytes;
    size_t m_headerSize = 0;
    size_t m_times = 0;      // where they stand: when it is shown, when it is decoded
    size_t m_timeCount = 0;  // of these that are there
};

// Reads the times of all packets of a source.
class PesTimer {
  public:
    Told read(const CPESPacket& packet);
    // Without the time of decoding, if the stream has told none but its first picture's.
    Told settle(Told told) const {
        if (m_timesOfDecoding < 2) told.decoded.reset();
        return told;
    }

  private:
    EndlessClock<33> m_clock;
    int64_t m_timesOfDecoding = 0;  // what tells none behind the first is decoded when it is shown
};

// The sound that a stream type of a program map stands for, as SP_ENCODE_AUDIO_TYPE; -1 for others.
int audioEncodingOf(uint8_t streamType);
// The same from whole frames, as some writers name any sound as A-law, or AAC as MPEG audio.
int audioEncodingOf(std::span<const uint8_t> sound, int told);

// Describes a frame of sound of which the stream tells no more than the encoding.
void describeSound(int encoding, SP_FRAME_INFO& frame);

}  // namespace Norvale::Avsplit
