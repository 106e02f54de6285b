#include "media/avsplit/files/MKVFile.h"

#include <algorithm>

#include "media/avsplit/framework/FrameHelper.h"
#include "media/common/Annexb.h"
#include "media/common/BitReader.h"
#include "media/common/Bytes.h"
#include "media/common/Mpeg4Config.h"

namespace Norvale::Avsplit {

using namespace Mkv;

namespace {

Ebml::Head headAt(CFileParseContext& file, int64_t at) {
    uint8_t bytes[Ebml::kLongestHead];
    const long got = file.ReadAt(at, bytes, sizeof bytes);
    return Ebml::readHead({bytes, static_cast<size_t>(got)});
}

// The content of an element; empty when the file doesn't hold all of it, or it has another id.
std::vector<uint8_t> contentAt(CFileParseContext& file, int64_t at, uint32_t id) {
    const Ebml::Head head = headAt(file, at);
    const int64_t begin = at + static_cast<int64_t>(head.bytes);
    if (head.id != id || !head.isSized || !file.Holds(begin, static_cast<int64_t>(head.size)))
        return {};
    std::vector<uint8_t> content(head.size);
    file.ReadAt(begin, content.data(), static_cast<long>(content.size()));
    return content;
}

struct Picture {
    int subType = SP_FRAME_SUB_TYPE_DATA_INVALID;  // this one: there is none
    bool needsHeader = false;
};

constexpr Picture kPFrame{SP_FRAME_SUB_TYPE_VIDEO_P_FRAME};

bool isISlice(std::span<const uint8_t> unit) {
    Media::BitReader bits(unit.subspan(1));
    bits.ue();  // its place in the picture
    return bits.ue() % 5 == 2;
}

// Judges an H.264 frame by its slices, each unit still standing behind its length. Where groups of
// pictures are open, a key frame isn't an IDR picture. The mark alone doesn't tell it: some writers
// mark other pictures too.
Picture judgeSlices(std::span<const uint8_t> frame, bool isMarkedKey) {
    enum { kOther = 1, kIdr = 5, kSps = 7 };
    bool hasSps = false, hasISlice = false;
    for (size_t at = 0; at + 4 < frame.size();) {
        const uint32_t length = Media::readBe32(&frame[at]);
        if (length == 0 || length > frame.size() - at - 4) break;
        const std::span<const uint8_t> unit = frame.subspan(at + 4, length);
        const int type = unit[0] & 0x1F;
        if (type == kIdr) return {SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, !hasSps};
        if (type == kOther && !(isMarkedKey && isISlice(unit))) return kPFrame;
        hasISlice |= type == kOther;
        hasSps |= type == kSps;
        at += 4 + length;
    }
    return hasISlice ? Picture{SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, !hasSps} : Picture{};
}

// Gives the frame its start codes.
Picture takeH264(std::span<uint8_t> frame, bool isMarkedKey) {
    constexpr int kSps = 7;
    const Picture picture = judgeSlices(frame, isMarkedKey);
    const bool hasUnit = Media::toStartCodes(frame) > 0;
    const bool beginsWithSps = hasUnit && (frame[4] & 0x1F) == kSps;
    return beginsWithSps ? Picture{SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, true} : picture;
}

Picture judgeMpeg4(std::span<const uint8_t> frame) {
    constexpr uint8_t kPicture[] = {0xB6};
    const size_t at = Media::findMpeg4Code(frame, kPicture);
    const bool isKey = at < frame.size() && frame[at + 4] >> 6 == 0;
    return isKey ? Picture{SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, true} : kPFrame;
}

}  // namespace

int CMKVFile::Walk(CFileParseContext& file) {
    constexpr uint32_t kBegin[] = {kEbml};
    const int64_t at = FindCode(file, 0, kBegin);
    if (at < 0) return SP_ERROR_FILE_SIZE_ZERO;
    const Ebml::Head header = headAt(file, at);
    if (!file.Holds(at, static_cast<int64_t>(header.bytes + header.size)))
        return SP_ERROR_BAD_FORMATTED;
    const int64_t segmentAt = at + static_cast<int64_t>(header.bytes + header.size);
    const Ebml::Head segment = headAt(file, segmentAt);
    if (segment.id != kSegment) return SP_ERROR_BAD_FORMATTED;
    const int64_t begin = segmentAt + static_cast<int64_t>(segment.bytes);
    int64_t end = file.FileSize();
    if (segment.isSized) end = begin + static_cast<int64_t>(segment.size);
    const int error = ParseSegment(file, begin, std::min(end, file.FileSize()));
    return error || end == file.FileSize() ? error : int{SP_ERROR_BAD_FORMATTED};
}

// Clusters and groups of blocks are entered rather than walked by themselves: so it doesn't matter
// whether they tell their size, nor whether it is true.
int CMKVFile::ParseSegment(CFileParseContext& file, int64_t begin, int64_t end) {
    int64_t clusterEnd = 0;
    int64_t at = begin;
    while (at < end) {
        if (Stopped()) return SP_SUCCESS;
        const Ebml::Head head = headAt(file, at);
        const int64_t content = at + static_cast<int64_t>(head.bytes);
        const auto size = static_cast<int64_t>(head.size);
        if (head.id == kCluster || head.id == kBlockGroup) {
            if (head.id == kCluster) {
                SetProcess(at, file.FileSize());
                clusterEnd = head.isSized ? content + size : 0;
            }
            at = content;
            continue;
        }
        if (!head.id || !head.isSized || !file.Holds(content, size)) {
            // Damage costs the rest of its cluster.
            if (clusterEnd <= at) return SP_ERROR_BAD_FORMATTED;
            at = clusterEnd;
            continue;
        }
        if (head.id == kSeekHead) ParseMetaSeek(file, at, begin);
        if (head.id == kTracks) ParseTrack(file, at);
        if (head.id == kSimpleBlock || head.id == kBlock)
            if (int error = ParseBlock(file, content, size)) return error;
        at = content + size;
    }
    return at == end ? SP_SUCCESS : SP_ERROR_BAD_FORMATTED;
}

// The tracks may stand behind the frames.
void CMKVFile::ParseMetaSeek(CFileParseContext& file, int64_t at, int64_t segment) {
    const uint64_t position = findSeekPosition(contentAt(file, at, kSeekHead), kTracks);
    if (position && position < static_cast<uint64_t>(file.FileSize()))
        ParseTrack(file, segment + static_cast<int64_t>(position));
}

void CMKVFile::ParseTrack(CFileParseContext& file, int64_t at) {
    if (m_bTrackHasParsed) return;
    const std::vector<uint8_t> tracks = contentAt(file, at, kTracks);
    m_bTrackHasParsed = !tracks.empty();
    m_tracks = readTracks(tracks);
}

int CMKVFile::ParseBlock(CFileParseContext& file, int64_t at, int64_t size) {
    // The sizes of laced frames take more than a few bytes.
    uint8_t front[4096];
    constexpr int64_t kUnlaced = 16;
    long got = file.ReadAt(at, front, std::min(size, kUnlaced));
    if (!readBlock({front, static_cast<size_t>(got)}, static_cast<uint64_t>(size), m_block)) {
        got = file.ReadAt(at, front, std::min<int64_t>(size, sizeof front));
        if (!readBlock({front, static_cast<size_t>(got)}, static_cast<uint64_t>(size), m_block))
            return SP_SUCCESS;
    }
    const auto track = std::ranges::find(m_tracks, m_block.track, &Track::number);
    if (track == m_tracks.end()) return SP_SUCCESS;
    int64_t offset = at + static_cast<int64_t>(m_block.headSize);
    for (uint64_t frameSize : m_block.sizes) {
        constexpr uint64_t kMost = 1 << 30;
        if (frameSize && frameSize <= kMost && !Stopped())
            if (int error = ReportFrame({offset, static_cast<int32_t>(frameSize),
                                         static_cast<uint32_t>(track - m_tracks.begin())}))
                return error;
        offset += static_cast<int64_t>(frameSize);
    }
    return SP_SUCCESS;
}

int CMKVFile::ReportFrame(const Place& place) {
    const Track& track = m_tracks[place.track];
    SP_INDEX_INFO index{place.offset, place.offset, {}};
    SP_FRAME_INFO frame = track.frame;
    if (frame.frameType == SP_FRAME_TYPE_VIDEO) {
        frame.frameSeq = ++m_videoSeq;
        FrameReader& reader = ReportedFrame();
        reader.Clear();
        if (int error = ReadVideo(place, m_block.isMarkedKey, frame, reader)) return error;
        if (frame.frameSubType == SP_FRAME_SUB_TYPE_DATA_INVALID) return SP_SUCCESS;
    } else if (frame.frameType == SP_FRAME_TYPE_AUDIO) {
        frame.frameSeq = ++m_audioSeq;
        const int header = track.aac ? int{Media::AdtsHeader::kSize} : 0;
        if (frame.frameEncodeType) frame.frameLen = frame.streamLen = place.size + header;
    }
    {
        std::lock_guard lock(m_placesLock);
        m_places.push_back(place);
    }
    Report(index, frame);
    return SP_SUCCESS;
}

int CMKVFile::ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) {
    Place place;
    {
        std::lock_guard lock(m_placesLock);
        const auto found =
            std::ranges::lower_bound(m_places, index.frameOffset, {}, &Place::offset);
        if (found == m_places.end() || found->offset != index.frameOffset)
            return SP_ERROR_PARAMETER;
        place = *found;
    }
    switch (m_tracks[place.track].frame.frameType) {
        case SP_FRAME_TYPE_VIDEO:
            return ReadVideo(place, isKeyFrame(frame), frame, reader);
        case SP_FRAME_TYPE_AUDIO:
            return ReadAudio(place, frame, reader);
        default:
            return SP_SUCCESS;
    }
}

int CMKVFile::ReadVideo(const Place& place, bool isMarkedKey, SP_FRAME_INFO& frame,
                        FrameReader& reader) const {
    const Track& track = m_tracks[place.track];
    const bool isH264 = track.frame.frameEncodeType == SP_ENCODE_VIDEO_NV_H264;
    if (!isH264 && track.frame.frameEncodeType != SP_ENCODE_VIDEO_MPEG4) return SP_SUCCESS;

    // The header is put in front of every frame, and left out of those that don't need it.
    if (int error = reader.Append(track.codecHeader)) return error;
    if (int error = reader.AppendFromFile(place.offset, place.size)) return error;
    const size_t headerSize = track.codecHeader.size();
    const std::span<uint8_t> bytes = reader.Bytes().subspan(headerSize);
    const Picture picture = isH264 ? takeH264(bytes, isMarkedKey) : judgeMpeg4(bytes);
    frame.frameSubType = picture.subType;
    reader.Describe(frame);
    const bool hasHeader = bytes.size() >= headerSize &&
                           std::equal(bytes.begin(), bytes.begin() + static_cast<long>(headerSize),
                                      track.codecHeader.begin());
    if (picture.needsHeader && !hasHeader) return SP_SUCCESS;
    frame.streamPointer = frame.framePointer += headerSize;
    frame.streamLen = frame.frameLen -= static_cast<int>(headerSize);
    return SP_SUCCESS;
}

int CMKVFile::ReadAudio(const Place& place, SP_FRAME_INFO& frame, FrameReader& reader) const {
    const Track& track = m_tracks[place.track];
    if (!track.frame.frameEncodeType) return SP_SUCCESS;
    if (track.aac)
        if (int error = reader.AppendAdts(*track.aac, place.size)) return error;
    if (int error = reader.AppendFromFile(place.offset, place.size)) return error;
    reader.Describe(frame);
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
