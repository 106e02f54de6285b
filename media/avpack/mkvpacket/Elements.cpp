#include "media/avpack/mkvpacket/Elements.h"

#include <algorithm>

#include "media/avpack/core/VideoCodecs.h"
#include "media/avpack/mkvpacket/Ebml.h"

namespace Norvale::Avpack::Mkv {

using namespace Ebml;

namespace {

constexpr uint64_t kSeekHead = 59, kInfo = 559, kTracks = 621;
constexpr uint32_t kInfoId = 0x1549A966, kTracksId = 0x1654AE6B, kCuesId = 0x1C53BB6B;
constexpr size_t kCuesHead = 12;
constexpr size_t kMaxCuePoint = 64;

uint8_t* writeFileHeader(uint8_t* to) {
    return writeParent(to, 0x1A45DFA3, kLong, [](uint8_t* to) {
        to = writeUnsigned(to, 0x4286, 1, 1);      // EBMLVersion
        to = writeUnsigned(to, 0x42F7, 1, 1);      // EBMLReadVersion
        to = writeUnsigned(to, 0x42F2, 4, 1);      // EBMLMaxIDLength
        to = writeUnsigned(to, 0x42F3, 8, 1);      // EBMLMaxSizeLength
        to = writeBinary(to, 0x4282, "matroska");  // DocType
        to = writeUnsigned(to, 0x4287, 4, 1);      // DocTypeVersion
        return writeUnsigned(to, 0x4285, 2, 1);    // DocTypeReadVersion
    });
}

// Fills the room up to `end`, which is zeroed already.
void writeVoid(uint8_t* to, const uint8_t* end) {
    to = writeId(to, 0xEC);
    writeSize(to, static_cast<uint64_t>(end - to - kLong), kLong);
}

uint8_t* writeSeek(uint8_t* to, uint32_t id, uint64_t position) {
    const uint64_t inSegment = position ? position - kSegmentData : 0;
    return writeParent(to, 0x4DBB, 1, [&](uint8_t* to) {
        to = writeUnsigned(to, 0x53AB, id, 4);           // SeekID
        return writeUnsigned(to, 0x53AC, inSegment, 4);  // SeekPosition
    });
}

void WriteMetaSeek(uint8_t* to, uint64_t cues) {
    uint8_t* const end = writeParent(to, 0x114D9B74, 1, [&](uint8_t* to) {
        to = writeSeek(to, kInfoId, kInfo);
        to = writeSeek(to, kTracksId, kTracks);
        return writeSeek(to, kCuesId, cues);
    });
    writeVoid(end, to + (kInfo - kSeekHead));
}

void writeSegInfo(uint8_t* to, uint64_t created) {
    writeParent(to, kInfoId, kLong, [&](uint8_t* to) {
        to = writeUnsigned(to, 0x2AD7B1, 1000000, 3);     // TimecodeScale: times are milliseconds
        to = writeUnsigned(to, 0x4461, created, 8);       // DateUTC
        to = writeBinary(to, 0x4D80, "Lavf55.33.100");    // MuxingApp
        return writeBinary(to, 0x5741, "Lavf55.33.100");  // WritingApp
    });
}

}  // namespace

void writeFront(std::span<uint8_t, kFrontSize> out, const Front& front) {
    std::ranges::fill(out, 0);
    uint8_t* const file = out.data();
    uint8_t* const segment = writeId(writeFileHeader(file), 0x18538067);
    writeSize(segment, front.end ? front.end - kSegmentData : kUnknownSize, kLong);
    WriteMetaSeek(file + kSeekHead, front.m_nCueIDPos);
    writeSegInfo(file + kInfo, front.created);
    uint8_t* const end = writeParent(file + kTracks, kTracksId, kLong, [&](uint8_t* to) {
        return Media::writeBytes(to, front.trackEntry.data(), front.trackEntry.size());
    });
    writeVoid(end, file + kFrontSize);
}

std::vector<uint8_t> makeTrackEntry(const SGFrameInfo& frame, Media::PictureRate frameRate,
                                    std::span<const uint8_t> config) {
    std::vector<uint8_t> entry(kWithoutConfig + config.size());
    const uint8_t* end = writeParent(entry.data(), 0xAE, kLong, [&](uint8_t* to) {
        to = writeUnsigned(to, 0xD7, 1, 1);    // TrackNumber
        to = writeUnsigned(to, 0x73C5, 1, 1);  // TrackUID
        to = writeUnsigned(to, 0x83, 1, 1);    // TrackType: video
        to = writeBinary(to, 0x86, videoCodec(frame.frame_encode).mkv);
        to =
            writeUnsigned(to, 0x23E383, frameRate.timeOf(1, 1000000000), 4);  // DefaultDuration, ns
        to = writeBinary(to, 0x22B59C, "und");                                // Language
        to = writeBinary(to, 0x63A2, {reinterpret_cast<const char*>(config.data()), config.size()});
        return writeParent(to, 0xE0, 1, [&](uint8_t* to) {
            return writeUnsigned(writeUnsigned(to, 0xB0, frame.width, 2), 0xBA, frame.heigth, 2);
        });
    });
    entry.resize(static_cast<size_t>(end - entry.data()));
    return entry;
}

uint8_t* writeClusterHead(uint8_t* to, uint64_t time) {
    to = writeId(to, 0x1F43B675) + kLong;
    return writeUnsigned(to, 0xE7, time, 2);
}

uint8_t* writeBlockHead(uint8_t* to, uint64_t pictureSize, uint16_t time, bool isKey) {
    to = writeSize(writeId(to, 0xA3), pictureSize + 4);
    to = Media::writeBe16(Media::write8(to, 0x81), time);  // of track 1
    return Media::write8(to, isKey ? 0x80 : 0);
}

std::vector<uint8_t> beginCues() {
    return std::vector<uint8_t>(kCuesHead);
}

void makeRoomForCuePoint(std::vector<uint8_t>& cues) {
    if (cues.capacity() - cues.size() < kMaxCuePoint)
        cues.reserve(2 * cues.capacity() + kMaxCuePoint);
}

void addCuePoint(std::vector<uint8_t>& cues, uint64_t time, uint64_t clusterPosition,
                 uint64_t block) {
    uint8_t point[kMaxCuePoint];
    uint8_t* const end = writeParent(point, 0xBB, 1, [&](uint8_t* to) {
        to = writeUnsigned(to, 0xB3, time, 4);
        return writeParent(to, 0xB7, 1, [&](uint8_t* to) {
            to = writeUnsigned(to, 0xF7, 1, 1);  // CueTrack
            to = writeUnsigned(to, 0xF1, clusterPosition - kSegmentData, 4);
            return writeUnsigned(to, 0xF0, block, 2);
        });
    });
    cues.insert(cues.end(), point, end);
}

void endCues(std::vector<uint8_t>& cues) {
    writeSize(writeId(cues.data(), kCuesId), cues.size() - kCuesHead, kLong);
}

}  // namespace Norvale::Avpack::Mkv
