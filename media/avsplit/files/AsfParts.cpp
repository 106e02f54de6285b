#include "media/avsplit/files/AsfParts.h"

#include <algorithm>

#include "media/avsplit/tools/Convert.h"
#include "media/common/Annexb.h"
#include "media/common/AsfFormat.h"
#include "media/common/AvcConfig.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit::Asf {

using namespace Media;

namespace {

using Bytes = std::span<const uint8_t>;

int encodeTypeOf(uint32_t compression) {
    char name[4];
    writeLe(reinterpret_cast<uint8_t*>(name), compression);
    CSPConvert::ToUpper(name, sizeof name);
    switch (readBe32(reinterpret_cast<const uint8_t*>(name))) {
        case fourcc("X264"):
        case fourcc("H264"):
            return SP_ENCODE_VIDEO_NV_H264;
        case fourcc("MP4S"):
        case fourcc("M4S2"):
            return SP_ENCODE_VIDEO_MPEG4;
        case fourcc("MP43"):
            return SP_ENCODE_VIDEO_MSMPEG4V3;
        case fourcc("MP42"):
            return SP_ENCODE_VIDEO_MSMPEG4V2;
        case fourcc("WMV1"):
            return SP_ENCODE_VIDEO_WMV1;
        case fourcc("WMV2"):
            return SP_ENCODE_VIDEO_WMV2;
        case fourcc("HKH4"):
            return SP_ENCODE_VIDEO_HIK_HKH4;
        default:
            return SP_ENCODE_VIDEO_UNKNOWN;
    }
}

void readVideo(Bytes data, Header& header) {
    if (data.size() < sizeof(Asf_Video_Media)) return;
    const auto media = readLe<Asf_Video_Media>(data.data());
    header.video = {};
    header.video.frameType = SP_FRAME_TYPE_VIDEO;
    header.video.streamType = SP_STREAM_TYPE_ASF;
    header.video.frameEncodeType = encodeTypeOf(media.format.biCompression);
    header.video.width = static_cast<int>(media.format.biWidth);
    header.video.height = static_cast<int>(media.format.biHeight);
    header.video.deinterlace = SP_DEINTERLACE_NONE;
    const Bytes codecData = data.subspan(sizeof media);
    if (header.codecData.empty()) header.codecData.assign(codecData.begin(), codecData.end());
}

void readAudio(Bytes data, Header& header) {
    if (data.size() < sizeof(Avi_WaveFormat)) return;
    const auto format = readLe<Avi_WaveFormat>(data.data());
    header.audio = {};
    header.audio.frameType = SP_FRAME_TYPE_AUDIO;
    header.audio.frameEncodeType = CSPConvert::WaveFormatToEncodeType(format.wFormatTag);
    header.audio.channels = format.nChannels;
    header.audio.samplesPerSec = static_cast<int>(format.nSamplesPerSec);
    header.audio.bitsPerSample = format.wBitsPerSample ? format.wBitsPerSample : 16;
}

void readStream(Bytes object, Header& header) {
    if (object.size() < sizeof(Asf_Stream_Properties)) return;
    const auto stream = readLe<Asf_Stream_Properties>(object.data());
    Bytes data = object.subspan(sizeof stream);
    data = data.first(std::min<size_t>(data.size(), stream.typeDataSize));
    const int number = stream.flags & 0x7F;
    if (stream.type == ASF_Video_Media) {
        header.videoStream = number;
        readVideo(data, header);
    } else if (stream.type == ASF_Audio_Media) {
        header.audioStream = number;
        readAudio(data, header);
    }
}

void readCodecData(Header& header) {
    const Bytes data = header.codecData;
    const bool isH264 = header.video.frameEncodeType == SP_ENCODE_VIDEO_NV_H264;
    if (isH264 && !data.empty() && data[0] == 1) {
        header.hasLengths = true;
        header.keyHeader = parameterSets(readAvcConfig(data));
    } else if (isH264 ? findStartCode(data) < data.size()
                      : header.video.frameEncodeType == SP_ENCODE_VIDEO_MPEG4) {
        header.keyHeader = header.codecData;
    }
}

// Reads the fields of a packet, whose widths the packet tells by two bits each.
class Fields {
  public:
    explicit Fields(CFileParseContext& file) : m_file(file) {}

    uint32_t bytes(int count) {
        uint8_t field[4] = {};
        m_file.ReadBuffer(field, count);
        return readLe32(field);
    }
    uint32_t byWidth(int bits) {
        constexpr int kWidths[] = {0, 1, 2, 4};
        return bytes(kWidths[bits & 3]);
    }
    void skip(int64_t count) { m_file.OffSetFilePos(count); }
    int64_t position() const { return m_file.Position(); }

  private:
    CFileParseContext& m_file;
};

void skipErrorCorrection(Fields& fields) {
    const uint32_t flags = fields.bytes(1);
    if (!(flags & 0x80))
        fields.skip(-1);
    else if (!(flags & 0x60))
        fields.skip(flags & 0x0F);
}

// Everything in front of a payload's length. False when the payload isn't a piece of a frame, but
// compressed: several whole frames under one head, which aren't read.
bool readPayloadHead(Fields& fields, uint32_t widths, uint32_t sendTime, Payload& payload) {
    constexpr uint32_t kCompressed = 1, kSizeAndTime = 8;
    const uint32_t stream = fields.bytes(1);
    payload.stream = stream & 0x7F;
    payload.isKey = stream & 0x80;
    payload.object = fields.byWidth(widths >> 4);
    payload.offset = fields.byWidth(widths >> 2);
    const uint32_t replicated = fields.byWidth(widths);
    payload.time = sendTime;
    int64_t rest = replicated;
    if (replicated >= kSizeAndTime) {
        payload.objectSize = fields.bytes(4);
        payload.time = fields.bytes(4);
        rest -= kSizeAndTime;
    }
    fields.skip(rest);
    return replicated != kCompressed;
}

}  // namespace

Header readHeader(Bytes object) {
    Header header;
    size_t at = sizeof(Asf_Header_Object);
    while (at < object.size() && object.size() - at >= sizeof(Asf_Object)) {
        const auto child = readLe<Asf_Object>(&object[at]);
        if (child.size < sizeof child || child.size > object.size() - at) break;
        const Bytes bytes = object.subspan(at, child.size);
        if (child.id == ASF_Stream_Properties_Object) readStream(bytes, header);
        if (child.id == ASF_File_Properties_Object && bytes.size() >= sizeof(Asf_File_Properties))
            header.packetSize = readLe<Asf_File_Properties>(bytes.data()).minPacketSize;
        at += child.size;
    }
    readCodecData(header);
    return header;
}

int64_t readPacket(CFileParseContext& file, int64_t at, int64_t end, uint32_t packetSize,
                   std::vector<Payload>& payloads) {
    file.SetAbPos(at);
    Fields fields(file);
    skipErrorCorrection(fields);
    const uint32_t lengthTypes = fields.bytes(1), widths = fields.bytes(1);
    fields.byWidth(lengthTypes >> 5);  // the packet's length, which few tell
    fields.byWidth(lengthTypes >> 1);  // its number
    const int64_t padding = fields.byWidth(lengthTypes >> 3);
    const uint32_t sendTime = fields.bytes(4);
    fields.bytes(2);  // duration

    const bool isMultiple = lengthTypes & 1;
    const uint32_t flags = isMultiple ? fields.bytes(1) : 1;
    for (uint32_t left = flags & 0x3F; left; --left) {
        Payload payload{};
        const bool isPiece = readPayloadHead(fields, widths, sendTime, payload);
        const int64_t size = isMultiple ? int64_t{fields.byWidth(flags >> 6)}
                                        : at + packetSize - padding - fields.position();
        payload.at = fields.position();
        // Whatever comes behind a payload that can't be is lost, but not the next packet.
        if (size < 0 || size > end - payload.at) return packetSize ? at + packetSize : end;
        payload.size = static_cast<int32_t>(std::min<int64_t>(size, INT32_MAX));
        if (isPiece && size > 0) payloads.push_back(payload);
        fields.skip(size);
    }
    return fields.position() + padding;
}

}  // namespace Norvale::Avsplit::Asf
