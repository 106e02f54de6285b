#include "media/avsplit/vendors/HikPsMap.h"

#include <algorithm>

#include "media/avsplit/streams/PackStream.h"
#include "media/avsplit/streams/PesPacket.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using Media::readBe16;

enum Descriptor : uint8_t { kStream = 0x40, kVideo = 0x42, kAudio = 0x43, kVideoClip = 0x44 };

constexpr size_t kLongestMap = 1024;
constexpr int kDefaultTicks = 3600, kMostTicks = 1440000;

void readTime(const uint8_t* p, SP_TIME& time) {
    time.nYear = p[6] + 2000;
    time.nMonth = p[7] >> 4;
    time.nDay = (p[7] << 1 | p[8] >> 7) & 0x1F;
    time.nHour = p[8] >> 2 & 0x1F;
    time.nMinute = (p[8] << 4 | p[9] >> 4) & 0x3F;
    time.nSecond = (p[9] << 2 | p[10] >> 6) & 0x3F;
    time.nMilliSecond = (p[10] << 5 | p[11] >> 3) & 0x3FF;
}

void readVideo(const uint8_t* p, HikPsInfo& info) {
    info.width = readBe16(p + 6);
    info.height = readBe16(p + 8);
    info.isInterlaced = p[10] & 0x80;
    info.bFrames = p[10] >> 5 & 3;
    info.ticksPerPicture = p[13] << 15 | p[14] << 7 | p[15] >> 1;
    if (info.ticksPerPicture == 0 || info.ticksPerPicture > kMostTicks)
        info.ticksPerPicture = kDefaultTicks;
}

void readVideoClip(const uint8_t* p, HikPsInfo& info) {
    const int width = readBe16(p + 6), height = readBe16(p + 8);
    if (width != 0 && width < info.width) info.width = width;
    if (height != 0 && height < info.height) info.height = height;
}

void readAudio(const uint8_t* p, HikPsInfo& info) {
    info.sampleRate = p[5] << 14 | p[6] << 6 | p[7] >> 2;
    info.bitRate = p[8] << 14 | p[9] << 6 | p[10] >> 2;
}

// Those that are too short for their fields say nothing.
bool readDescriptors(std::span<const uint8_t> bytes, HikPsInfo& info) {
    while (!bytes.empty()) {
        const size_t size = bytes.size() < 2 ? 2 : size_t{2} + bytes[1];
        if (size > bytes.size()) return false;
        const uint8_t* p = bytes.data();
        if (p[0] == kStream && size >= 12) readTime(p, info.time);
        if (p[0] == kVideo && size >= 16) readVideo(p, info);
        if (p[0] == kVideoClip && size >= 10) readVideoClip(p, info);
        if (p[0] == kAudio && size >= 11) readAudio(p, info);
        bytes = bytes.subspan(size);
    }
    return true;
}

void setStreamType(int type, HikPsInfo& info) {
    switch (type) {
        case 0x02:
        case 0x10:
        case 0x1B:
        case 0xB0:
            info.videoStreamType = type;
            break;
        case 0x03:
        case 0x04:
        case 0x0F:
        case 0x90:
        case 0x91:
        case 0x92:
        case 0x93:
        case 0x99:
            info.audioStreamType = type;
            break;
    }
}

}  // namespace

bool readHikPsMap(std::span<const uint8_t> map, HikPsInfo& info) {
    constexpr size_t kHead = 10, kLength = 2;
    if (map.size() < kHead + kLength || map.size() - 6 > kLongestMap) return false;
    const size_t program = readBe16(&map[8]), streams = kHead + program + kLength;
    if (streams > map.size()) return false;
    if (readBe16(&map[streams - kLength]) > map.size() - streams) return false;

    bool isValid = readDescriptors(map.subspan(kHead, program), info);
    forEachMapEntry(map, [&](uint8_t, uint8_t type, std::span<const uint8_t> descriptors) {
        setStreamType(type, info);
        isValid = isValid && readDescriptors(descriptors, info);
    });
    return isValid;
}

int hikPsEncoding(int streamType) {
    switch (streamType) {
        case 0x02:
            return SP_ENCODE_VIDEO_MPEG2;
        case 0x10:
            return SP_ENCODE_VIDEO_MPEG4;
        case 0x1B:
            return SP_ENCODE_VIDEO_NV_H264;
        case 0x93:
            return SP_ENCODE_AUDIO_G723;
        case 0x99:
            return SP_ENCODE_AUDIO_G729;
        case 0xB0:
            return SP_ENCODE_VIDEO_HIK_H264;
        default:
            return std::max(0, audioEncodingOf(static_cast<uint8_t>(streamType)));
    }
}

}  // namespace Norvale::Avsplit
