#include "media/avpack/pspacket/NvPsPacket.h"

#include "media/avpack/tools/Clock.h"
#include "media/common/NvpsFormat.h"

namespace Norvale::Avpack {

namespace Ps = Media::Ps;
using namespace Media;

namespace {

uint8_t streamTypeOf(uint32_t videoEncode) {
    switch (videoEncode) {
        case SG_ENCODE_VIDEO_HIK_H264:
            return 0xB0;
        case SG_ENCODE_VIDEO_JPEG:
            return 0xB1;
        default:
            return videoCodec(videoEncode).ps ? videoCodec(videoEncode).ps : Ps::kH264;
    }
}

// Readers know two encodings by their numbers in the frame container.
uint16_t descriptorCodeOf(uint16_t videoEncode) {
    if (videoEncode == SG_ENCODE_VIDEO_JPEG) return 5;
    if (videoEncode == SG_ENCODE_VIDEO_NV_H264) return 8;
    return videoEncode & 0xFF;
}

// How long a frame of sound lasts, in 90 kHz ticks.
uint64_t GetDuration(const SGFrameInfo& frame, Steps& steps) {
    if (!frame.sample_rate || !frame.bit_per_sample || !frame.channels) return 0;
    return steps.next(uint64_t{sampleCount(frame)} * kTicksPerSecond, frame.sample_rate);
}

}  // namespace

bool CNvPsPacket::isCarried(const SGFrameInfo& frame) const {
    return frame.frame_type == SG_FRAME_TYPE_VIDEO || frame.frame_encode == SG_ENCODE_AUDIO_AAC ||
           (frame.frame_encode == SG_ENCODE_AUDIO_MP2 && frame.sample_rate == 16000);
}

size_t CNvPsPacket::Packet_I_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    Stream stream = m_stream;
    ++stream.m_VideoCount;
    stream.m_nFrameRate = frame.frame_rate;
    stream.m_nWidth = static_cast<uint16_t>(frame.width);
    stream.m_nHeight = static_cast<uint16_t>(frame.heigth);
    stream.m_nVideoEncode = static_cast<uint16_t>(frame.frame_encode);

    uint8_t tables[kMapSize + Ps::kSystemHeader.size()];
    uint8_t* to = writeLe(tables, makeMap(stream, stream.dateOf(frame)));
    writeLe(to, Ps::kSystemHeader);
    const auto step = stream.start.step(frame, frame.frame_rate, m_writer.time());
    const size_t size =
        m_writer.video(out, bytesOf(frame), step, hasStartCodes(frame.frame_encode), tables);
    if (size) m_stream = stream;
    return size;
}

size_t CNvPsPacket::Packet_P_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    Stream stream = m_stream;
    ++stream.m_VideoCount;
    const auto step = stream.start.step(frame, stream.m_nFrameRate, m_writer.time());
    const size_t size =
        m_writer.video(out, bytesOf(frame), step, hasStartCodes(stream.m_nVideoEncode));
    if (size) m_stream = stream;
    return size;
}

size_t CNvPsPacket::Packet_Audio_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    Stream stream = m_stream;
    stream.m_nAudioEncode = static_cast<uint16_t>(frame.frame_encode);
    stream.m_nSampleRate = frame.sample_rate;
    stream.m_nBitPerSample = static_cast<uint16_t>(frame.bit_per_sample);
    stream.m_nChannels = static_cast<uint16_t>(frame.channels);
    stream.m_nAudioPts =
        stream.start.place(frame, stream.m_nAudioPts + GetDuration(frame, stream.soundSteps));

    std::array<uint8_t, kMapSize> map;
    std::span<const uint8_t> tables;
    if (stream.m_AudioCount++ % 25 == 0) {
        map = makeMap(stream, stream.dateOf(frame));
        tables = map;
    }
    const size_t size = m_writer.audio(out, bytesOf(frame), stream.m_nAudioPts, tables);
    if (size) m_stream = stream;
    return size;
}

// The frame's own date, or else how long the stream runs, counted from 1970.
uint32_t CNvPsPacket::Stream::dateOf(const SGFrameInfo& frame) const {
    if (frame.frame_data) return get_current_nav_time(frame.frame_data);
    if (frame.frame_time) return get_current_nav_time(frame.frame_time / 1000);
    return get_current_nav_time(m_nFrameRate ? m_VideoCount / m_nFrameRate : 0);
}

std::array<uint8_t, CNvPsPacket::kMapSize> CNvPsPacket::makeMap(const Stream& s, uint32_t date) {
    const Nvps::VideoDescriptor video{
        descriptorCodeOf(s.m_nVideoEncode),         s.m_nWidth, s.m_nHeight,
        static_cast<uint16_t>(s.m_nFrameRate * 10), 10,         date};
    const Nvps::AudioDescriptor audio{s.m_nAudioEncode, s.m_nSampleRate, s.m_nBitPerSample,
                                      s.m_nChannels, date};
    std::array<uint8_t, kMapSize> map;
    uint8_t* to = writeBe16(writeBe32(map.data(), Ps::PS_Map_Header), kMapSize - 6);
    to = writeBe16(writeBe32(to, 0xE1FF0000), 48);
    to = write8(write8(to, streamTypeOf(s.m_nVideoEncode)), 0xE0);
    to = video.write(writeBe16(to, Nvps::kDescriptorSize));
    to = write8(write8(to, s.m_nAudioEncode == SG_ENCODE_AUDIO_AAC ? 0x0F : 0x04), 0xC0);
    to = audio.write(writeBe16(to, Nvps::kDescriptorSize));
    writeBe32(to, 0);  // no check value
    return map;
}

}  // namespace Norvale::Avpack
