#include "media/avsplit/streams/NvavRecords.h"

#include <algorithm>

#include "media/common/Bytes.h"
#include "media/common/NavFormat.h"

namespace Norvale::Avsplit {
namespace {

using namespace Media;

int deinterlaceOf(uint8_t interlace) {
    if (interlace == 1) return SP_DEINTERLACE_SINGLE;
    return interlace == 2 ? SP_DEINTERLACE_PAIR : SP_DEINTERLACE_NONE;
}

int encryptTypeOf(uint8_t kind) {
    return kind <= 2 ? kind + SP_ENCRYPT_AES : SP_ENCRYPT_UNKOWN;
}

void readVideoEncoding(uint8_t code, SP_FRAME_INFO& frame) {
    frame.frameEncodeType = static_cast<int32_t>(Nav::videoEncoding(code));
    switch (frame.frameEncodeType) {
        case SP_ENCODE_VIDEO_MPEG4:
            frame.mediaFlag = 0;
            break;
        case SP_ENCODE_VIDEO_HI_H264:
            frame.mediaFlag = 2;
            break;
        case SP_ENCODE_VIDEO_JPEG:
            frame.mediaFlag = 5;
            break;
        case SP_ENCODE_VIDEO_NV_H264:
            frame.mediaFlag = 1;
            break;
        case SP_ENCODE_VIDEO_UNKNOWN:
            frame.mediaFlag = 15;
            break;
    }
}

// Channels, encoding and sample rate, one byte each.
void readAudioFormat(const uint8_t* format, SP_FRAME_INFO& frame) {
    const int encoding = format[1];
    const size_t rate = format[2];
    frame.channels = format[0];
    frame.frameEncodeType = encoding == SP_ENCODE_PCM_MULAW ? int{SP_ENCODE_AUDIO_G711U} : encoding;
    frame.bitsPerSample =
        encoding == SP_ENCODE_AUDIO_TALK || encoding == SP_ENCODE_AUDIO_PCM ? 8 : 16;
    const size_t known = rate < Nav::kSampleRates.size() ? rate : 0;
    frame.samplesPerSec = static_cast<int32_t>(Nav::kSampleRates[known]);
}

// `offset` is the record's place behind the frame head.
void readSplit(const uint8_t* r, size_t offset, SP_FRAME_INFO& frame) {
    frame.n_slice = r[1];
    frame.m_slice = r[2];
    frame.srcPicWidth = readLe16(r + 3);
    frame.srcPicHeight = readLe16(r + 5);
    frame.sliceInfoOffset = static_cast<uint16_t>(sizeof(Nav::FrameHead) + offset + 8);
    frame.sliceInfoLength = static_cast<uint16_t>(16 * r[1] * r[2]);
}

void readSignature(uint8_t* r, SP_FRAME_INFO& frame) {
    frame.digtalSignatureSamplenlen = readLe24(r + 1);
    frame.digtalSignatureEncdeclen = readLe16(r + 4);
    frame.digtalSignatureDigestType = r[6] == 0;
    frame.digtalSignatureEncryptType = r[7] == 0;
    frame.digtalSignatureEncdecDataPtr = r + 8;
}

void readSvacKey(uint8_t* r, size_t length, SP_FRAME_INFO& frame) {
    frame.svacEncryptDataLen = readLe16(r + 2);
    frame.svacEncryptKeyLen =
        static_cast<uint8_t>(std::min<size_t>(r[7], length < 8 ? 0 : length - 8));
    frame.svacEncryptKeyData = r + 8;
}

void readRecord(uint8_t* r, size_t length, size_t offset, SP_FRAME_INFO& frame, NvavRecords& more) {
    switch (r[0]) {
        case Nav::kPictureSize:
            frame.deinterlace = deinterlaceOf(r[1]);
            frame.width = r[2] * 8;
            frame.height = r[3] * 8;
            break;
        case Nav::kPictureSizeLong:
            frame.deinterlace = deinterlaceOf(r[1]);
            frame.width = readLe16(r + 4);
            frame.height = readLe16(r + 6);
            break;
        case Nav::kPlayback:
            readVideoEncoding(r[2], frame);
            frame.frameRate = r[3];
            break;
        case Nav::kPlaybackLong:
            readVideoEncoding(r[2], frame);
            frame.rateValue = readLe16(r + 4);
            frame.rateDenominator = readLe16(r + 6);
            break;
        case Nav::kAudioFormat:
            readAudioFormat(r + 1, frame);
            break;
        case Nav::kAudioFormatLong:
            readAudioFormat(r + 2, frame);
            frame.audioBitrate = r[5] == 1 ? 16000 : r[5] == 2 ? 32000 : 0;
            break;
        case Nav::kCustomChange:
            frame.customChangeInfo = {r[1], r[2], r[3], 0};
            break;
        case Nav::kPayloadCheck:
            more.check = {r[7], readLe32(r + 1)};
            break;
        case Nav::kEncryption:
            more.isEncrypted = true;
            frame.nEncryptType = encryptTypeOf(r[1]);
            break;
        case Nav::kEncryptedRange:
            more.hasEncryptedRange = true;
            frame.nEncryptType = encryptTypeOf(r[1]);
            frame.encryptOffset = r[2];
            frame.nEncryptLen = static_cast<int32_t>(readLe32(r + 4));
            break;
        case Nav::kRotation:
            frame.rotationAngle = r[1];
            break;
        case Nav::kFishEye:
            frame.fishEyeGain = r[1];
            frame.fishEyeDenoiseLevel = r[2];
            frame.fishInstallStyle = r[3];
            break;
        case Nav::kFishEyeCircle:
            frame.fishEyeCorrectMode = r[1];
            frame.fishEyeCircleX = readLe16(r + 2);
            frame.fishEyeCircleY = readLe16(r + 4);
            frame.fishEyeRadius = readLe16(r + 6);
            break;
        case Nav::kForeignStream:
            frame.companyType = readLe16(r + 2);
            frame.tpStreamHeaderLen = readLe16(r + 4);
            break;
        case Nav::kFogThrough:
            frame.fogThrough = {1, r[1], r[2], r[3], r[4]};
            break;
        case Nav::kScalable:
            frame.allLevels = r[1];
            frame.levelOrder = r[2];
            frame.streamType = SP_STREAM_TYPE_SVC;
            break;
        case Nav::kChannels:
            frame.totalChannels = r[1];
            frame.curChannel = r[2];
            break;
        case Nav::kSplit:
            readSplit(r, offset, frame);
            break;
        case Nav::kRatio:
            frame.ratioWidth = r[1];
            frame.ratioHeigth = r[2];
            frame.ratioEncodeWidth = r[3];
            frame.ratioEncodeHeight = r[4];
            break;
        case Nav::kSignature:
            readSignature(r, frame);
            break;
        case Nav::kSvacKey:
            readSvacKey(r, length, frame);
            break;
    }
}

}  // namespace

NvavRecords readNvavRecords(std::span<unsigned char> records, SP_FRAME_INFO& frame) {
    NvavRecords more;
    for (size_t offset = 0; offset < records.size();) {
        size_t length = Nav::recordLength(records.subspan(offset));
        if (length == 0) break;
        readRecord(&records[offset], length, offset, frame, more);
        offset += length;
    }
    if (frame.frameEncodeType == SP_ENCODE_VIDEO_MPEG4 ||
        frame.frameEncodeType == SP_ENCODE_VIDEO_HI_H264)
        frame.deinterlace = SP_DEINTERLACE_NONE;
    return more;
}

}  // namespace Norvale::Avsplit
