#include "media/avpack/pspacket/PsPacket.h"

#include "media/avpack/pspacket/NvPsPacket.h"
#include "media/avpack/pspacket/StdPsPacket.h"
#include "media/avpack/pspacket/ZediPsPacket.h"

namespace Norvale::Avpack {
namespace {

constexpr size_t kBufferSize = 3 << 20;

std::unique_ptr<IPSPackaging> makePackaging(unsigned type) {
    if (type == SG_STREAM_TYPE_NVPS) return std::make_unique<CNvPsPacket>();
    if (type == SG_STREAM_TYPE_GAYSPS) return std::make_unique<CZediPsPacket>();
    return std::make_unique<CStdsPsPacket>();
}

}  // namespace

CPsPacket::CPsPacket(unsigned type, const SGCreateParam* param)
    : CPackage(type, param),
      m_pPSPackage(makePackaging(type)),
      m_buffer(func_malloc, func_free, kBufferSize) {}

int CPsPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    return m_buffer.layOut(frame->frame_size, [&](std::span<uint8_t> out) {
        size_t size;
        return write(*frame, out, size);
    });
}

int CPsPacket::InputData(const SGFrameInfo* frame, Memory::CPacket& packet) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    size_t size;
    int error = write(*frame, {packet.getBuffer(), packet.capacity()}, size);
    packet.resize(size);
    return error;
}

int CPsPacket::write(const SGFrameInfo& frame, std::span<uint8_t> out, size_t& size) {
    size = 0;
    const bool isAudio = frame.frame_type == SG_FRAME_TYPE_AUDIO;
    if (!isAudio && frame.frame_type != SG_FRAME_TYPE_VIDEO) return SG_ERR_PARAM_ERR;

    const bool isKey = !isAudio && frame.frame_sub_type == SG_FRAME_SUB_TYPE_I;
    const bool hasBegun = m_bFirstIFrame || isAudio || isKey;
    if (hasBegun && m_pPSPackage->isCarried(frame)) {
        if (isAudio) {
            if (!writeSound(frame, out, size)) return SG_ERR_MEMORY_OUT;
        } else {
            size = isKey ? m_pPSPackage->Packet_I_frame(frame, out)
                         : m_pPSPackage->Packet_P_frame(frame, out);
            if (size == 0) return SG_ERR_MEMORY_OUT;
        }
        if (size) Deliver(out.first(size));
    }
    m_bFirstIFrame = hasBegun;
    return SG_ERR_NOERR;
}

// Sources may give several frames at once, or cut them; each gets a packet and a time of its own.
// In the ZEDI layout sound has the pictures' times, and comes as it is.
bool CPsPacket::writeSound(const SGFrameInfo& sound, std::span<uint8_t> out, size_t& size) {
    constexpr size_t kMostHeaders = 100;  // of a packet
    if (type() == SG_STREAM_TYPE_GAYSPS) {
        size = m_pPSPackage->Packet_Audio_frame(sound, out);
        return size != 0;
    }
    Media::SoundJoiner joiner = m_joiner;  // counts once the sound is written
    const Media::JoinedSound joined =
        joiner.join(soundKind(sound), bytesOf(sound), int64_t{sound.frame_time} * 90);
    const size_t count = joined.frames.size();
    if (count > 1 && joined.bytes.size() + count * kMostHeaders > out.size()) return false;
    for (const Media::SoundFrame& frame : joined.frames) {
        SGFrameInfo single = withFrame(sound, frame);
        // The last one has the time of the piece: parsers may tell when it ends.
        if (sound.frame_time && frame.time && joined.frames.back().time) {
            const auto earlier = Media::inMilliseconds(*joined.frames.back().time - *frame.time);
            single.frame_time -= std::min(earlier, sound.frame_time - 1);  // 0 would tell none
        }
        const size_t written = m_pPSPackage->Packet_Audio_frame(single, out.subspan(size));
        if (written == 0) return false;
        size += written;
    }
    m_joiner = std::move(joiner);
    return true;
}

}  // namespace Norvale::Avpack
