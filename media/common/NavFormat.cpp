#include "media/common/NavFormat.h"

#include <algorithm>

#include "media/common/Bytes.h"
#include "media/common/Checks.h"

namespace Norvale::Media::Nav {
namespace {

// Bytes of a record without the data behind it.
size_t fixedLength(uint8_t tag) {
    switch (tag) {
        case kPictureSizeLong:
        case kPayloadCheck:
        case kPlaybackLong:
        case kAudioFormatLong:
        case kFishEye:
        case kForeignStream:
        case kFogThrough:
        case kEncryptedRange:
        case kSplit:
        case kFishEyeCircle:
        case kRatio:
        case kSignature:
        case kSvacKey:
            return 8;
        default:
            return 4;
    }
}

}  // namespace

size_t recordLength(std::span<const uint8_t> records) {
    if (records.empty()) return 0;
    size_t length = fixedLength(records[0]);
    if (records.size() < length) return 0;
    if (records[0] == kSplit) length += size_t{16} * records[1] * records[2];
    if (records[0] == kSignature) length += readLe16(&records[4]);
    if (records[0] == kSvacKey) length = records[1];
    return length <= records.size() ? length : 0;
}

bool hasRecord(std::span<const uint8_t> records, RecordTag tag) {
    for (size_t length; (length = recordLength(records)) != 0; records = records.subspan(length))
        if (records[0] == tag) return true;
    return false;
}

uint8_t headCheck(const FrameHead& head) {
    return sum8({reinterpret_cast<const uint8_t*>(&head), offsetof(FrameHead, check)});
}

uint32_t payloadCheck(uint8_t kind, std::span<const uint8_t> payload) {
    switch (kind) {
        case kCheckSum32:
            return sum32(payload);
        case kCheckXor:
            return xor8(payload);
        case kCheckCrc32:
            return crc32(payload);
        default:
            return 0;
    }
}

uint8_t sampleRateCode(uint32_t samplesPerSecond) {
    // The platform's sources name 11025, 22050 and 44100 in round numbers.
    const auto isMeant = [=](uint32_t rate) {
        return samplesPerSecond == rate || samplesPerSecond == rate / 1000 * 1000;
    };
    auto found = std::find_if(kSampleRates.begin() + 1, kSampleRates.end(), isMeant);
    return found == kSampleRates.end() ? 0 : static_cast<uint8_t>(found - kSampleRates.begin());
}

uint8_t videoCode(uint32_t encoding) {
    for (VideoCode known : kVideoCodes)
        if (known.encoding == encoding) return known.code;
    return 0;
}

uint32_t videoEncoding(uint8_t code) {
    for (VideoCode known : kVideoCodes)
        if (known.code == code) return known.encoding;
    return 0;
}

uint32_t packDate(const std::tm& date) {
    auto field = [](int value, int bits, int shift) {
        return (static_cast<uint32_t>(value) & ((1u << bits) - 1)) << shift;
    };
    return field(date.tm_sec, 6, 0) | field(date.tm_min, 6, 6) | field(date.tm_hour, 5, 12) |
           field(date.tm_mday, 5, 17) | field(date.tm_mon + 1, 4, 22) |
           field(date.tm_year - 100, 6, 26);
}

std::tm unpackDate(uint32_t packed) {
    auto field = [packed](int bits, int shift) {
        return static_cast<int>(packed >> shift & ((1u << bits) - 1));
    };
    std::tm date{};
    date.tm_sec = field(6, 0);
    date.tm_min = field(6, 6);
    date.tm_hour = field(5, 12);
    date.tm_mday = field(5, 17);
    date.tm_mon = field(4, 22) - 1;
    date.tm_year = field(6, 26) + 100;
    date.tm_isdst = -1;
    return date;
}

}  // namespace Norvale::Media::Nav
