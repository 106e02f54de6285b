#include "media/avremux/FrameConversion.h"

#include <algorithm>
#include <cstring>

#include "media/common/MpegAudio.h"
#include "platform/component/ComponentHelper.h"
#include "platform/component/ComponentTypes.h"

namespace Norvale::Avremux {

using namespace Component;

namespace {

int64_t valueOf(const AttrMap& attributes, const char* key) {
    auto found = attributes.find(key);
    return found == attributes.end() ? 0 : found->second;
}

// The packager's number of an encoding that can be read as PCM, or is MPEG audio.
uint32_t ConvertEncodeType(int64_t encodeType) {
    switch (encodeType) {
        case encodeTypePcm:
            return Avpack::SG_ENCODE_AUDIO_PCM;
        case encodeTypeG711a:
            return Avpack::SG_ENCODE_AUDIO_G711A;
        case encodeTypePcm16:
            return Avpack::SG_ENCODE_AUDIO_PCM16;
        case encodeTypeG711u:
            return Avpack::SG_ENCODE_AUDIO_G711U;
        case encodeTypeMp2:
        case encodeTypeMp3:
            return Avpack::SG_ENCODE_AUDIO_MP2;
        default:
            return Avpack::SG_ENCODE_AUDIO_UNKNOWN;
    }
}

}  // namespace

int FrameConversion::Open2(SC_TYPE type, Ptr& conversion) {
    auto made = std::make_unique<FrameConversion>();
    made->m_spAvsplit = makeComponent<Avsplit::IAvsplit>("Avsplit", "UNKNOWN");
    made->m_spAvpack = makeComponent<Avpack::IAvpack>("Avpack", type == SC_TS_NEW ? "ts" : "ps");
    if (!made->m_spAvsplit || !made->m_spAvpack) return SCERR_Param;
    conversion = std::move(made);
    return SCERR_NoError;
}

int FrameConversion::PutOneFrame(const void* data, size_t length) {
    return m_spDataBuffer.putBuffer(data, length) ? SCERR_NoError : SCERR_SysOutOfMem;
}

int FrameConversion::GetOneFrame(Memory::CPacket& packet) try {
    packet.resize(0);
    if (!packet.valid()) return SCERR_Param;
    if (m_spDataBuffer.size())
        m_spAvsplit->put(m_spDataBuffer.getBuffer(), static_cast<unsigned>(m_spDataBuffer.size()));
    AttrMap frame;
    Frame data;
    for (; m_spAvsplit->get(frame, data); frame.clear()) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(data->getBuffer());
        const auto length = static_cast<size_t>(valueOf(frame, "framebodylen"));
        // Nobody gives this parser a key.
        const bool isEncrypted = valueOf(frame, "encrypttype") && valueOf(frame, "encryptlen");
        if (bytes && length && !isEncrypted)
            convert(frame, {bytes + valueOf(frame, "headerlen"), length}, packet);
    }
    m_spDataBuffer.reset();  // the parser keeps what it still needs
    return SCERR_NoError;
} catch (const std::bad_alloc&) {
    return SCERR_SysOutOfMem;
}

void FrameConversion::convert(AttrMap& frame, std::span<const uint8_t> body,
                              Memory::CPacket& packet) {
    if (valueOf(frame, "frametype") == frameTypeAudio &&
        valueOf(frame, "encodetype") != encodeTypeAac) {
        body = toMpegAudio(frame, body);
        if (body.empty()) return;
    }
    Memory::CPacket own(packet.capacity() - packet.size());
    if (!own.valid() ||
        !m_spAvpack->inputFrameEx(body.data(), static_cast<unsigned>(body.size()), frame, own))
        return;
    const size_t before = packet.size();
    packet.resize(before + own.size());
    std::memcpy(packet.getBuffer() + before, own.getBuffer(), own.size());
}

std::span<const uint8_t> FrameConversion::toMpegAudio(AttrMap& frame,
                                                      std::span<const uint8_t> body) {
    SGFrameInfo sound{};
    sound.frame_type = Avpack::SG_FRAME_TYPE_AUDIO;
    sound.frame_encode = ConvertEncodeType(valueOf(frame, "encodetype"));
    sound.sample_rate = static_cast<uint32_t>(valueOf(frame, "samplespersec"));
    sound.channels = static_cast<uint32_t>(valueOf(frame, "channels"));
    if (valueOf(frame, "encodetype") == encodeTypeUnknown) {
        SP_FRAME_INFO unnamed{};
        unnamed.frameType = SP_FRAME_TYPE_AUDIO;
        unnamed.frameEncodeType = -1;
        unnamed.streamPointer = const_cast<uint8_t*>(body.data());
        unnamed.streamLen = static_cast<int>(body.size());
        m_payload.describe(unnamed);
        sound.frame_encode = static_cast<uint32_t>(unnamed.frameEncodeType);
    }
    Time time;
    if (frame.contains("timestamp")) time = frame["timestamp"] * 90;
    const auto converted = m_audioToMpeg2.Convert(withBytes(sound, body), time);
    frame["encodetype"] = encodeTypeMp2;
    frame["headerlen"] = 0;
    frame["framedatalen"] = static_cast<int64_t>(converted.size());
    frame["samplespersec"] = Media::MpegAudioHead(converted).rate;
    if (time) frame["timestamp"] = m_audioToMpeg2.time() / 90;
    return converted;
}

}  // namespace Norvale::Avremux
