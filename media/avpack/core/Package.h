#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "media/avpack/core/Frame.h"
#include "platform/component/Packet.h"

namespace Norvale::Avpack {

// From where the position of a piece of output counts.
enum class SeekOrigin { Begin = 0, Current = 1, End = 2 };

// A writer: turns frames into the bytes of one container. The functions of the C interface and the
// components are thin callers of these operations; results are SG_ERR_TYPE codes.
//
// A frame is written whole or not at all. One that cannot be held (memory, a caller's packet, a
// field of the format) gives SG_ERR_MEMORY_OUT and leaves no trace, which comes by itself when a
// writer works in this order: size everything, take the room (WorkBuffer), lay the bytes out,
// Append them, and only then move clocks, counters and tables.
//
// Init begins an output, also after another one: it puts the writer back to what it was when it
// was made. Keep what belongs to one file together in m_file, which Init assigns afresh. The clocks
// and counters of streams (NAV, PS, RTP, TS) run on through all outputs.
class CPackage {
  public:
    CPackage(unsigned type, const SGCreateParam* param);
    virtual ~CPackage() = default;
    CPackage(const CPackage&) = delete;
    CPackage& operator=(const CPackage&) = delete;

    virtual int SetDataCallBack(SGDataCB_t callback, void* user);
    virtual int Init() = 0;
    // Init for the writer's users.
    int Begin();
    virtual int Deinit() = 0;
    virtual int CreateHeader(const SGHeaderInfo* header, unsigned flags) = 0;
    // InputData for the writer's users. Until the output has pictures, it refuses those that the
    // container can't carry; later it drops them. After a key frame that could not be held it drops
    // the pictures up to the next one, which nobody could decode.
    // The source's time, in 90 kHz ticks, comes from the converter alone.
    int InputFrame(const SGFrameInfo* frame, std::optional<int64_t> sourceTime = {},
                   int64_t delay = 0);
    int InputFrame(const SGFrameInfo* frame, Memory::CPacket& packet);
    virtual int InputData(const SGFrameInfo* frame, unsigned flags) = 0;
    // Writes into the caller's packet, whose size is then what was written. Writers without this
    // form refuse the frame.
    virtual int InputData(const SGFrameInfo* frame, Memory::CPacket& packet);
    virtual int CreateTailer(const SGTailerInfo* tailer, unsigned flags) = 0;
    virtual int SetParam(const void* data, int length);
    virtual int GetParam(const void*& data, int& length);
    virtual int GetFileHeader(SGOutputData* output);

    unsigned type() const { return m_nType; }

  protected:
    // Hands one piece to the creator. Returns how many bytes were taken.
    int32_t Deliver(std::span<const uint8_t> bytes, SeekOrigin origin = SeekOrigin::Current,
                    uint64_t position = 0);
    // The same at the end of a file, which moves on by them. False when the piece was not taken
    // whole, as on a full disk: then it counts as not written, and the next one takes its place.
    bool Append(std::span<const uint8_t> bytes, uint64_t& end);

    const unsigned m_nType;  // SG_STREAM_TYPE
    // Of the frame that comes in, from the first one in the output on. Without one writers count by
    // the frame rate, whatever frame_time says, and sound by its samples. Only program streams ask
    // frame_time when the second of them begins (CommonStart).
    std::optional<int64_t> m_sourceTime;
    int64_t m_delay = 0;  // of a picture that is shown later than decoded
    void* m_pUser = nullptr;
    SGMalloc_t func_malloc;
    SGFree_t func_free;
    SGDataCB_t func_datacb;

  private:
    template <class Write>
    int withKeyFrame(const SGFrameInfo* frame, Write write);

    std::optional<int64_t> m_begin;  // the source's time of the first frame in the output
    bool m_hasWritten = false;       // of the frame that comes in
    bool m_hasPictures = false;
    bool m_missesKeyFrame = false;  // the last one could not be held
};

}  // namespace Norvale::Avpack
