#include "media/avsplit/files/IfvFile.h"

#include <algorithm>
#include <vector>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/common/AsfFormat.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

using Media::fourcc;
using Media::Guid;

namespace {

constexpr Guid kFileHeader = Media::ASF_Reserved_1;
constexpr Guid kVideoProperty = {
    0x86D15241, 0x311D, 0x11D0, {0xA3, 0xA4, 0x00, 0xA0, 0xC9, 0x03, 0x48, 0xF6}};
constexpr Guid kAudioProperty = {
    0x4B1ACBE3, 0x100B, 0x11D0, {0xA3, 0x9B, 0x00, 0xA0, 0xC9, 0x03, 0x48, 0xF6}};
constexpr Guid kExtInfo = {
    0x4CFEDB20, 0x75F6, 0x11CF, {0x9C, 0x0F, 0x00, 0xA0, 0xC9, 0x03, 0x49, 0xCB}};
constexpr Guid kDataSegment = Media::ASF_Padding_Object;

// Each begins with its GUID and its size.
struct IfvObject {
    Guid obID;
    uint32_t obSize;
};
struct IfvFileHeaderObject {
    IfvObject object;
    char fileDescribe[32];
    uint32_t createTime;
    uint32_t modifyTime;
    uint32_t fileSize;
    uint32_t flags;
};
struct IfvVideoPropertyObject {
    IfvObject object;
    uint32_t timeScale;
    uint16_t width;
    uint16_t height;
    uint32_t reserved[2];
    uint8_t compressID[4];
    uint32_t xdpi;
    uint32_t ydpi;
    uint32_t colorsCount;
    uint32_t reserved3;
};
struct IfvAudioPropertyObject {
    IfvObject object;
    uint8_t properties[28];  // sound isn't told
};
struct IfvExtInfoObject {
    IfvObject object;
    uint8_t data[8];
};
struct IfvDataSegmentObject {
    IfvObject object;
    uint32_t reserved[2];
    uint32_t IndexCount1;
    uint32_t reserved2;
    uint32_t IndexCount2;
    uint32_t reserved3[2];
};
static_assert(sizeof(IfvFileHeaderObject) == 68 && sizeof(IfvVideoPropertyObject) == 56);
static_assert(sizeof(IfvAudioPropertyObject) == 48 && sizeof(IfvExtInfoObject) == 28);
static_assert(sizeof(IfvDataSegmentObject) == 48);

// Reads an object at the position, and goes on behind it.
template <class Object>
bool readObject(CFileParseContext& file, const Guid& id, Object& object) {
    const int64_t begin = file.Position();
    return file.ReadBuffer(&object, sizeof object) == sizeof object && object.object.obID == id &&
           file.SetAbPos(begin + object.object.obSize);
}

}  // namespace

struct CIfvFile::IndexItem {
    uint32_t frameOffset;
    uint32_t frameSize;
    uint32_t timeStamp;
    uint32_t reserved[2];
    uint32_t frameType;
    uint32_t reserved3;
};

int CIfvFile::Walk(CFileParseContext& file) {
    if (!ParseHeader(file)) return SP_ERROR_BAD_FORMATTED;
    // A recording that broke off doesn't know its size.
    const int64_t end =
        m_fileSize ? std::min<int64_t>(m_fileSize, file.FileSize()) : file.FileSize();
    while (!Stopped() && file.Position() < end) {
        SetProcess(file.Position(), file.FileSize() / 100 * 100);
        if (int error = ParseDataSegment(file)) return error;
    }
    return SP_SUCCESS;
}

bool CIfvFile::ParseHeader(CFileParseContext& file) {
    IfvFileHeaderObject header;
    IfvVideoPropertyObject video;
    IfvAudioPropertyObject audio;
    IfvExtInfoObject more;
    if (!readObject(file, kFileHeader, header) || !readObject(file, kVideoProperty, video) ||
        !readObject(file, kAudioProperty, audio) || !readObject(file, kExtInfo, more))
        return false;
    m_fileSize = header.fileSize;
    m_timeScale = video.timeScale;
    m_picture.frameType = SP_FRAME_TYPE_VIDEO;
    m_picture.streamType = SP_STREAM_TYPE_IFV;
    m_picture.width = video.width;
    m_picture.height = video.height;
    m_picture.deinterlace = SP_DEINTERLACE_NONE;
    switch (Media::readBe32(video.compressID)) {
        case fourcc("X264"):
        case fourcc("H264"):
            m_picture.frameEncodeType = SP_ENCODE_VIDEO_NV_H264;
            m_pEsParser = std::make_unique<CH264ESParser>();
            break;
        case fourcc("MP4S"):
        case fourcc("m4s2"):
        case fourcc("M4S2"):
            m_picture.frameEncodeType = SP_ENCODE_VIDEO_MPEG4;
            m_pEsParser = std::make_unique<CMPEG4ESParser>();
            break;
    }
    return true;
}

int CIfvFile::ParseDataSegment(CFileParseContext& file) {
    const int64_t begin = file.Position();
    IfvDataSegmentObject segment;
    if (file.ReadBuffer(&segment, sizeof segment) != sizeof segment) return SP_ERROR_FILE_READ;
    if (segment.object.obID != kDataSegment) return SP_ERROR_BAD_FORMATTED;
    const uint64_t tableSize = uint64_t{segment.IndexCount1} * sizeof(IndexItem);
    if (segment.object.obSize < sizeof segment + tableSize) return SP_ERROR_BAD_FORMATTED;
    // Read at once, since the frames lie elsewhere.
    const uint64_t held = static_cast<uint64_t>(file.FileSize() - file.Position());
    std::vector<IndexItem> items(std::min(tableSize, held) / sizeof(IndexItem));
    file.ReadBuffer(items.data(), static_cast<long>(items.size() * sizeof(IndexItem)));
    for (const IndexItem& item : items) {
        if (Stopped()) return SP_SUCCESS;
        ReportEntry(file, item);
    }
    if (items.size() < segment.IndexCount1) return SP_ERROR_FILE_READ;
    file.SetAbPos(begin + segment.object.obSize);
    return SP_SUCCESS;
}

void CIfvFile::ReportEntry(const CFileParseContext& file, const IndexItem& item) {
    constexpr uint32_t kKeyFrame = 3, kLongest = 1 << 30;
    // All frames together aren't larger than the file, whatever a damaged table says.
    if (item.frameSize == 0 || item.frameSize > kLongest ||
        !file.Holds(item.frameOffset, item.frameSize) ||
        item.frameSize > file.FileSize() - m_frameBytes)
        return;
    SP_INDEX_INFO index{item.frameOffset, item.frameOffset, {}};
    SP_FRAME_INFO frame = m_picture;
    frame.frameSubType = item.frameType == kKeyFrame ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME
                                                     : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    frame.frameLen = frame.streamLen = static_cast<int>(item.frameSize);
    frame.timeStamp = static_cast<int>(m_timeScale ? item.timeStamp / m_timeScale : item.timeStamp);
    if (WantsBytes()) {
        ReportedFrame().Clear();
        if (ReadFrame(index, frame, ReportedFrame())) return;
    }
    m_frameBytes += item.frameSize;
    frame.frameSeq = ++m_videoSeq;
    if (m_pEsParser && frame.framePointer) m_pEsParser->Complete(frame);
    Report(index, frame);
}

int CIfvFile::ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) {
    if (int error = reader.AppendFromFile(index.frameOffset, frame.frameLen)) return error;
    reader.Describe(frame);
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
