#include "media/avsplit/files/MP4File.h"

#include <algorithm>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/files/Mp4Boxes.h"
#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

using Media::fourcc;

namespace {

constexpr uint32_t kTopLevelBoxes[] = {
    fourcc("ftyp"), fourcc("moov"), fourcc("mdat"), fourcc("free"), fourcc("skip"),
    fourcc("meta"), fourcc("moof"), fourcc("mfra"), fourcc("pdin"), fourcc("wide"),
    fourcc("uuid"), fourcc("styp"), fourcc("sidx")};

std::unique_ptr<CESParser> makeParser(const Mp4::Track& track) {
    if (track.isVideo() && track.frame.frameEncodeType == SP_ENCODE_VIDEO_HI_H264)
        return std::make_unique<CH264ESParser>();
    if (track.isVideo() && track.frame.frameEncodeType == SP_ENCODE_VIDEO_MPEG4)
        return std::make_unique<CMPEG4ESParser>();
    return nullptr;
}

}  // namespace

int CMP4File::Walk(CFileParseContext& file) {
    const int64_t moov = FindBox(file, 0, fourcc("moov"));
    if (moov < 0) return SP_ERROR_BAD_FORMATTED;
    if (int error = ParseMoov(file, moov)) return error;
    return ReportFrames();
}

// -1 without one. Boxes are found by their types: some recorders put a head of their own in front
// of the first one, and recordings that broke off have an mdat without its size in front of the
// moov that was added later.
int64_t CMP4File::FindBox(CFileParseContext& file, int64_t from, uint32_t wanted) const {
    for (int64_t at = from;;) {
        const int64_t type = FindCode(file, at + 4, kTopLevelBoxes);
        if (type < 0) return -1;
        const int64_t box = type - 4;
        uint8_t head[16] = {};
        file.ReadAt(box, head, sizeof head);
        if (Media::readBe32(head + 4) == wanted) return box;
        uint64_t size = Media::readBe32(head);
        if (size == 1) size = Media::readBe64(head + 8);
        const bool isBox = size >= 8 && size <= static_cast<uint64_t>(file.FileSize() - box);
        at = isBox ? box + static_cast<int64_t>(size) : type;
    }
}

int CMP4File::ParseMoov(CFileParseContext& file, int64_t at) {
    uint8_t head[4] = {};
    file.ReadAt(at, head, sizeof head);
    const int64_t size = Media::readBe32(head);
    if (size < 8 || !file.Holds(at, size)) return SP_ERROR_BAD_FORMATTED;
    const auto bytes = std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(size));
    if (file.ReadAt(at, bytes.get(), size) != size) return SP_ERROR_BAD_FORMATTED;
    const std::span<const uint8_t> moov(bytes.get(), static_cast<size_t>(size));
    if (!Mp4::readMovie(moov.subspan(8), file.FileSize(), m_movie)) return SP_ERROR_BAD_FORMATTED;
    const bool announcesFragments = !Mp4::findBox(moov.subspan(8), fourcc("mvex")).empty();
    if (announcesFragments && FindBox(file, at + size, fourcc("moof")) >= 0)
        m_movie.isWhole = false;
    return SP_SUCCESS;
}

int CMP4File::ReportFrames() {
    std::vector<std::unique_ptr<CESParser>> parsers;
    for (const Mp4::Track& track : m_movie.tracks) parsers.push_back(makeParser(track));

    FrameReader& reader = ReportedFrame();
    int64_t count = 0;
    for (const Mp4::Sample& sample : m_movie.samples) {
        if (Stopped()) return SP_SUCCESS;
        const Mp4::Track& track = m_movie.tracks[sample.track];
        SP_INDEX_INFO index{sample.offset, sample.offset, {}};
        SP_FRAME_INFO frame = track.frame;
        frame.frameSeq = sample.number;
        if (track.isVideo()) {
            frame.frameRate = sample.rate;
            frame.frameSubType =
                sample.isKey ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
        }
        reader.Clear();
        if (WantsBytes()) {
            if (int error = AppendFrame(sample, reader)) return error;
            reader.Describe(frame);
            if (CESParser* parser = parsers[sample.track].get()) parser->Complete(frame);
            // The parser may not know the headers of a key frame that the file names as one.
            if (sample.isKey) frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
        } else {
            if (int error = AppendHeaders(sample, reader)) return error;
            frame.frameLen = frame.streamLen =
                static_cast<int>(reader.Bytes().size()) + sample.size;
        }
        Report(index, frame);
        SetProcess(++count, static_cast<int64_t>(m_movie.samples.size()));
    }
    return m_movie.isWhole ? SP_SUCCESS : SP_ERROR_FILE_READ;
}

int CMP4File::ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) {
    const auto sample =
        std::ranges::lower_bound(m_movie.samples, index.frameOffset, {}, &Mp4::Sample::offset);
    if (sample == m_movie.samples.end() || sample->offset != index.frameOffset)
        return SP_ERROR_PARAMETER;
    if (int error = AppendFrame(*sample, reader)) return error;
    reader.Describe(frame);
    return SP_SUCCESS;
}

// What the file keeps apart from the frame.
int CMP4File::AppendHeaders(const Mp4::Sample& sample, FrameReader& reader) const {
    const Mp4::Track& track = m_movie.tracks[sample.track];
    if (track.aac) return reader.AppendAdts(*track.aac, sample.size);
    if (!sample.isKey) return SP_SUCCESS;
    if (track.frame.frameEncodeType != SP_ENCODE_VIDEO_HI_H264)
        return reader.Append(track.mpeg4Config);

    // Parameter sets that the frame begins with aren't repeated.
    constexpr uint8_t kSps = 0x67, kPps = 0x68;
    constexpr int kFirstUnit = 4;
    uint8_t first = 0;
    if (sample.size > kFirstUnit) {
        if (int error = reader.AppendFromFile(sample.offset, kFirstUnit + 1)) return error;
        first = reader.Bytes()[kFirstUnit];
        reader.Clear();
    }
    if (first == kSps) return SP_SUCCESS;
    if (int error = reader.Append(track.sps)) return error;
    return first == kPps ? int{SP_SUCCESS} : reader.Append(track.pps);
}

int CMP4File::AppendFrame(const Mp4::Sample& sample, FrameReader& reader) const {
    if (int error = AppendHeaders(sample, reader)) return error;
    const size_t headers = reader.Bytes().size();
    if (int error = reader.AppendFromFile(sample.offset, sample.size)) return error;
    const Mp4::Track& track = m_movie.tracks[sample.track];
    if (track.isVideo() && track.frame.frameEncodeType == SP_ENCODE_VIDEO_HI_H264)
        Media::toStartCodes(reader.Bytes().subspan(headers));
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
