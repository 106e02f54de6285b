#include "media/avsplit/files/ASFFile.h"

#include <utility>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/tools/Math.h"
#include "media/common/Annexb.h"
#include "media/common/AsfFormat.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

uint32_t codeAt(std::span<const uint8_t> bytes) {
    return bytes.size() < 4 ? 0 : Media::readBe32(bytes.data());
}

}  // namespace

CASFFile::Place::Place(const Object& object) {
    pieces.reserve(object.payloads.size());
    for (const Asf::Payload& payload : object.payloads)
        pieces.push_back({payload.at, payload.size});
}

int CASFFile::Walk(CFileParseContext& file) {
    const int64_t dataAt = ParseHeader(file);
    Media::Asf_Data_Object data;
    if (file.ReadAt(dataAt, &data, sizeof data) != sizeof data ||
        data.object.id != Media::ASF_Data_Object)
        return SP_ERROR_BAD_FORMATTED;

    // A recording that broke off tells neither its size nor its packets.
    int64_t end = file.FileSize();
    if (data.object.size > sizeof data && data.object.size < static_cast<uint64_t>(end - dataAt))
        end = dataAt + static_cast<int64_t>(data.object.size);
    uint64_t packets = data.dataPackets ? data.dataPackets : UINT64_MAX;

    std::vector<Asf::Payload> payloads;
    for (int64_t at = dataAt + int64_t{sizeof data}; at < end && packets; --packets) {
        if (Stopped()) return SP_SUCCESS;
        payloads.clear();
        at = Asf::readPacket(file, at, end, m_header.packetSize, payloads);
        for (const Asf::Payload& payload : payloads)
            if (int error = TakePayload(payload)) return error;
        SetProcess(at, file.FileSize());
    }
    for (Object& object : m_objects)
        if (object.isWhole())
            if (int error = ReportObject(object)) return error;
    return SP_SUCCESS;
}

// Returns where it ends; 0 when there is none.
int64_t CASFFile::ParseHeader(CFileParseContext& file) {
    Media::Asf_Header_Object head;
    if (file.ReadAt(0, &head, sizeof head) != sizeof head ||
        head.object.id != Media::ASF_Header_Object)
        return 0;
    const auto size = static_cast<int64_t>(head.object.size);
    if (!file.Holds(0, size)) return 0;
    std::vector<uint8_t> object(head.object.size);
    file.ReadAt(0, object.data(), size);
    m_header = Asf::readHeader(object);
    return size;
}

int CASFFile::TakePayload(const Asf::Payload& payload) {
    Object& object = m_objects[payload.stream];
    if (!object.payloads.empty() && !Continues(object, payload)) {
        const auto duration = static_cast<int32_t>(payload.time - object.payloads[0].time);
        if (payload.stream == m_header.videoStream && duration > 0)
            m_nFrameRate = CSPMath::Round(1000.0 / duration);
        if (int error = ReportObject(object)) return error;
    }
    object.payloads.push_back(payload);
    object.size += payload.size;
    const bool isWholeSound = payload.stream == m_header.audioStream && object.isWhole();
    return isWholeSound ? ReportObject(object) : int{SP_SUCCESS};
}

bool CASFFile::Continues(const Object& object, const Asf::Payload& payload) const {
    constexpr int64_t kLongest = 1 << 30;
    if (payload.object != object.payloads[0].object || object.size + payload.size > kLongest)
        return false;
    // Not every writer numbers the sound.
    return payload.stream != m_header.audioStream || payload.offset == object.size;
}

int CASFFile::ReportObject(Object& object) {
    const Object gathered = std::exchange(object, {});
    const Asf::Payload& first = gathered.payloads[0];
    SP_INDEX_INFO index{first.at, first.at, {}};
    SP_FRAME_INFO frame{};
    const bool isVideo = first.stream == m_header.videoStream;
    const bool isSound = first.stream == m_header.audioStream;
    if (isVideo) frame = m_header.video;
    if (isSound) frame = m_header.audio;
    frame.timeStamp = static_cast<int32_t>(first.time);
    if (isVideo || isSound) frame.frameLen = frame.streamLen = static_cast<int>(gathered.size);
    if (isVideo && !first.isKey) frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;

    ReportedFrame().Clear();
    int error = SP_SUCCESS;
    if (isVideo)
        error = ReportPicture(index, frame, Place(gathered));
    else if (isSound)
        error = ReportSound(index, frame, Place(gathered));
    else
        Report(index, frame);
    // A frame that there is no room for costs no others.
    return error == SP_ERROR_SYSTEM_OUT_OF_MEMORY ? int{SP_SUCCESS} : error;
}

int CASFFile::ReportSound(SP_INDEX_INFO& index, SP_FRAME_INFO& frame, Place place) {
    frame.frameSeq = ++m_nAudioFrameSeq;
    if (WantsBytes()) {
        if (int error = AppendFrame(place, ReportedFrame())) return error;
        ReportedFrame().Describe(frame);
    }
    Remember(index, std::move(place));
    Report(index, frame);
    return SP_SUCCESS;
}

int CASFFile::ReportPicture(SP_INDEX_INFO& index, SP_FRAME_INFO& frame, Place place) {
    const bool isHik = frame.frameEncodeType == SP_ENCODE_VIDEO_HIK_HKH4;
    frame.extDataPtr = m_header.codecData.data();
    frame.extDataLen = static_cast<uint32_t>(m_header.codecData.size());
    place.hasLengths = m_header.hasLengths;
    place.marksSlice = !isKeyFrame(frame) && !m_spsData.empty();
    if (WantsBytes() || isKeyFrame(frame) || isHik)
        if (int error = ReadPicture(frame, place)) return error;
    frame.frameSeq = ++m_nVideoFrameSeq;
    frame.frameRate = FrameRateOf(frame);
    if (isHik) {
        if (!m_hikType) {
            m_hikType = hikStreamType(frame);
            m_hikPayloads.Learn(m_hikType, frame);
        }
        if (!m_hikType) return SP_SUCCESS;
        place.hikType = m_hikType;
    }
    Remember(index, std::move(place));
    // The program stream tells what it finds in the frame by itself.
    if (m_hikType == SP_STREAM_TYPE_HIK_PS)
        return m_hikPsParser.ParseData(&index, &frame, Receiver());
    if (m_hikType) m_hikPrivateParser.ParseData(&index, &frame);
    Report(index, frame);
    return SP_SUCCESS;
}

int CASFFile::ReadPicture(SP_FRAME_INFO& frame, Place& place) {
    FrameReader& reader = ReportedFrame();
    if (int error = AppendFrame(place, reader)) return error;
    if (isKeyFrame(frame)) place.headers = FindHeaders(reader.Bytes());
    if (!place.headers.empty()) {
        reader.Clear();
        if (int error = AppendFrame(place, reader)) return error;
    }
    reader.Describe(frame);
    return SP_SUCCESS;
}

// What the file keeps apart from a key frame, and its decoder needs. Some writers have the
// parameter sets of H.264 in a short frame of their own in front of the first picture, others in
// the file's header.
std::span<const uint8_t> CASFFile::FindHeaders(std::span<const uint8_t> keyFrame) {
    constexpr uint32_t kVideoObject = 0x100, kVideoSequence = 0x1B0;
    constexpr size_t kLongestSets = 99;
    enum { kSlice = 1, kIdrSlice = 5, kSps = 7 };
    const uint32_t code = codeAt(keyFrame);
    switch (m_header.video.frameEncodeType) {
        case SP_ENCODE_VIDEO_MPEG4:
            if (code == kVideoObject || code == kVideoSequence) return {};
            return m_header.keyHeader;
        case SP_ENCODE_VIDEO_NV_H264:
            break;
        default:
            return {};
    }
    bool hasSps = false, hasSlice = false;
    for (const Media::NalUnit& unit : Media::NalUnits(keyFrame)) {
        hasSps |= unit.h264Type() == kSps;
        hasSlice = unit.h264Type() == kSlice || unit.h264Type() == kIdrSlice;
        if (hasSlice) break;
    }
    if (!hasSlice && keyFrame.size() <= kLongestSets) {
        if (m_spsData.empty()) m_spsData.assign(keyFrame.begin(), keyFrame.end());
        return {};
    }
    if (!m_spsData.empty()) return m_spsData;
    return hasSps ? std::span<const uint8_t>() : m_header.keyHeader;
}

int CASFFile::FrameRateOf(const SP_FRAME_INFO& frame) const {
    if (m_nFrameRate >= 0) return m_nFrameRate;
    if (!isKeyFrame(frame)) return 25;
    SP_FRAME_INFO told{};
    const auto size = static_cast<unsigned>(frame.streamLen);
    if (frame.frameEncodeType == SP_ENCODE_VIDEO_NV_H264)
        CH264ESParser().Parse(frame.streamPointer, size, told);
    if (frame.frameEncodeType == SP_ENCODE_VIDEO_MPEG4)
        CMPEG4ESParser().Parse(frame.streamPointer, size, told);
    return told.frameRate;
}

void CASFFile::Remember(const SP_INDEX_INFO& index, Place&& place) {
    std::lock_guard lock(m_placesLock);
    m_places.emplace(index.frameOffset, std::move(place));
}

int CASFFile::AppendFrame(const Place& place, FrameReader& reader) {
    if (int error = reader.Append(place.headers)) return error;
    for (const Place::Piece& piece : place.pieces)
        if (int error = reader.AppendFromFile(piece.at, piece.size)) return error;
    if (place.hasLengths) Media::toStartCodes(reader.Bytes().subspan(place.headers.size()));
    // Behind parameter sets in a frame of their own, every other frame begins with such a slice.
    const std::span<uint8_t> bytes = reader.Bytes();
    if (place.marksSlice && codeAt(bytes) >> 8 == 1) bytes[3] = 0x61;
    return SP_SUCCESS;
}

int CASFFile::ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) {
    if (frame.frameType == SP_FRAME_TYPE_UNKNOWN) return SP_SUCCESS;
    const Place* place = nullptr;
    {
        std::lock_guard lock(m_placesLock);
        const auto found = m_places.find(index.frameOffset);
        if (found == m_places.end()) return SP_ERROR_PARAMETER;
        place = &found->second;  // stays where it is, and as it is
    }
    if (int error = AppendFrame(*place, reader)) return error;
    reader.Describe(frame);
    m_hikPayloads.Find(place->hikType, frame);
    if (frame.frameType == SP_FRAME_TYPE_VIDEO) frame.extDataPtr = m_header.codecData.data();
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
