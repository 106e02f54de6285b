#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <ctime>
#include <span>

// The platform's own frame container. A stream or file of it is frames back to back; each is
// a head, extension records, the payload and a tail, little-endian throughout.
namespace Norvale::Media::Nav {

inline constexpr uint32_t kHeadTag = 0x5641564E;  // "NVAV"
inline constexpr uint32_t kTailTag = 0x7661766E;  // "nvav"

struct FrameHead {
    uint32_t tag;
    uint8_t type;  // FrameType
    uint8_t subType;
    uint8_t channel;
    uint8_t subSequence;
    uint32_t sequence;
    uint32_t frameLength;  // head to tail
    uint32_t date;         // packDate
    uint16_t timeStamp;    // milliseconds, low 16 bits
    uint8_t extensionLength;
    uint8_t check;  // headCheck
};
static_assert(sizeof(FrameHead) == 24);

struct FrameTail {
    uint32_t tag;
    uint32_t frameLength;
};
static_assert(sizeof(FrameTail) == 8);

enum FrameType : uint8_t {
    kVideoOther = 0x00,
    kDataForeign = 0x55,
    kAudio = 0xF0,
    kData = 0xF1,
    kVideoJpeg = 0xFB,
    kVideoP = 0xFC,
    kVideoI = 0xFD,
    kVideoB = 0xFE,
};

// The first byte of each extension record.
enum RecordTag : uint8_t {
    kPictureSize = 0x80,  // in units of 8
    kPlayback = 0x81,
    kPictureSizeLong = 0x82,
    kAudioFormat = 0x83,
    kSubData = 0x84,
    kCustomChange = 0x85,
    kPayloadCheck = 0x88,
    kEncryption = 0x89,
    kPlaybackLong = 0x8A,
    kRotation = 0x8B,
    kAudioFormatLong = 0x8C,
    kFishEye = 0x91,
    kForeignStream = 0x92,
    kFogThrough = 0x93,
    kScalable = 0x94,
    kEncryptedRange = 0x95,
    kChannels = 0x96,
    kSplit = 0x99,
    kFishEyeCircle = 0x9A,
    kRatio = 0x9B,
    kSignature = 0x9C,
    kSvacKey = 0xB0,
};

// The length of the record at the front of `records`, with the data that belongs to it; 0 when
// it does not lie whole in them, where a walk over the records has to end.
size_t recordLength(std::span<const uint8_t> records);

bool hasRecord(std::span<const uint8_t> records, RecordTag tag);

// The head's last byte: the sum of the 23 bytes before it.
uint8_t headCheck(const FrameHead& head);

enum CheckKind : uint8_t { kCheckSum32 = 0, kCheckXor = 1, kCheckCrc32 = 2 };

// What the kPayloadCheck record says about the payload; 0 for an unknown kind.
uint32_t payloadCheck(uint8_t kind, std::span<const uint8_t> payload);

// Samples per second by the code in the audio records. Code 0 is what writers put for a rate
// without a code.
inline constexpr std::array<uint32_t, 10> kSampleRates = {8000,  4000,  8000,  11025, 16000,
                                                          20000, 22050, 32000, 44100, 48000};
uint8_t sampleRateCode(uint32_t samplesPerSecond);

// The video encodings that the playback records can name, as the media libraries number them
// (`encoding`) and as the record does (`code`).
struct VideoCode {
    uint8_t encoding;
    uint8_t code;
};
inline constexpr std::array<VideoCode, 8> kVideoCodes = {
    {{1, 1}, {2, 2}, {3, 5}, {4, 8}, {11, 11}, {12, 12}, {35, 13}, {129, 14}}};
uint8_t videoCode(uint32_t encoding);  // 0 for an encoding without a code
uint32_t videoEncoding(uint8_t code);  // 0 for an unknown code

// Date and time of day in 32 bits, low bits first: second 6, minute 6, hour 5, day 5, month 4,
// years since 2000 6.
uint32_t packDate(const std::tm& date);
std::tm unpackDate(uint32_t packed);

}  // namespace Norvale::Media::Nav
