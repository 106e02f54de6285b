#include "media/avpack/flvpacket/FlvTags.h"

#include <string_view>

#include "media/common/Bytes.h"

namespace Norvale::Avpack::Flv {

using namespace Media;

namespace {

enum TagType : uint8_t { kAudio = 8, kVideo = 9, kScript = 18 };
constexpr size_t kTagHead = 11;

// Writes a tag's head and, behind its data, which is written by others, the tag's size.
uint8_t* closeTag(uint8_t* tag, TagType type, uint32_t time, size_t dataSize) {
    const auto size = static_cast<uint32_t>(dataSize);
    uint8_t* to = writeBe24(write8(tag, type), size);
    to = write8(writeBe24(to, time & 0xFFFFFF), static_cast<uint8_t>(time >> 24));
    writeBe24(to, 0);  // the stream
    return writeBe32(tag + kTagHead + size, kTagHead + size);
}

// ---- The metadata is a list of names and values in AMF0. ----

uint8_t* writeName(uint8_t* to, std::string_view name) {
    return writeBytes(writeBe16(to, static_cast<uint16_t>(name.size())), name.data(), name.size());
}

uint8_t* writeNumber(uint8_t* to, std::string_view name, double value) {
    return writeBeDouble(write8(writeName(to, name), 0), value);
}

uint8_t* writeFlag(uint8_t* to, std::string_view name, bool value) {
    return write8(write8(writeName(to, name), 1), value);
}

uint8_t* WriteDataPacket(uint8_t* tag, const MetaData& data) {
    uint8_t* to = tag + kTagHead;
    to = writeName(write8(to, 2), "onMetaData");
    to = writeBe32(write8(to, 8), 13);  // about as many entries
    to = writeNumber(to, "duration", data.m_dDuration);
    to = writeNumber(to, "width", data.m_dWidth);
    to = writeNumber(to, "height", data.m_dHeight);
    to = writeNumber(to, "videodatarate", 0);
    to = writeNumber(to, "framerate", data.m_dFrameRate);
    to = writeNumber(to, "videocodecid", 7);
    to = writeNumber(to, "audiodatarate", 0);
    to = writeNumber(to, "audiosamplerate", data.m_dSampleRate);
    to = writeNumber(to, "audiosamplesize", data.m_dSampleSize);
    to = writeFlag(to, "stereo", data.m_bChannel);
    to = writeNumber(to, "audiocodecid", data.m_bAudioFlag ? 3 : 0);
    to = writeNumber(to, "filesize", data.m_dFileSize);
    to = writeBe24(to, 9);  // the end of the list
    return closeTag(tag, kScript, 0, static_cast<size_t>(to - tag) - kTagHead);
}

// Three rates have a code of their own; the platform's sources name them in round numbers.
int soundRateCode(uint32_t hz) {
    if (hz == 11025 || hz == 11000) return 1;
    if (hz == 22050 || hz == 22000) return 2;
    if (hz == 44100 || hz == 44000) return 3;
    return 0;
}

// The sound's format, rate, sample size and channels.
uint8_t soundFlags(const SGFrameInfo& frame) {
    const int rate = soundRateCode(frame.sample_rate);
    return static_cast<uint8_t>(0x30 | rate << 2 | (frame.bit_per_sample == 16) << 1 |
                                (frame.channels == 2));
}

}  // namespace

uint8_t* writeFront(uint8_t* to, const MetaData& metaData, bool isStream) {
    to = write8(writeBytes(to, "FLV", 3), 1);  // version 1
    // A stream may have anything later on.
    to = write8(to, static_cast<uint8_t>(4 * (metaData.m_bAudioFlag || isStream) | 1));
    to = writeBe32(to, 9);  // the header's size
    to = writeBe32(to, 0);  // no tag before the first one
    return WriteDataPacket(to, metaData);
}

uint8_t* writeVideoTag(uint8_t* to, AvcPacket packet, bool isKey, uint32_t time, size_t dataSize,
                       uint32_t delay) {
    uint8_t* const head = write8(to + kTagHead, isKey ? 0x17 : 0x27);
    writeBe24(write8(head, static_cast<uint8_t>(packet)), delay & 0xFFFFFF);
    return closeTag(to, kVideo, time, 5 + dataSize);
}

uint8_t* writeAudioTag(uint8_t* to, const SGFrameInfo& frame, uint32_t time) {
    writeBytes(write8(to + kTagHead, soundFlags(frame)), frame.frame_pointer, frame.frame_size);
    return closeTag(to, kAudio, time, 1 + size_t{frame.frame_size});
}

}  // namespace Norvale::Avpack::Flv
