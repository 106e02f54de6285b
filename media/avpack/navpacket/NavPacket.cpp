#include "media/avpack/navpacket/NavPacket.h"

#include <iterator>

#include "media/avpack/tools/Clock.h"
#include "media/common/Bytes.h"
#include "media/common/NavFormat.h"

namespace Norvale::Avpack {

namespace Nav = Media::Nav;
using namespace Media;

// A frame's head with the extension records behind it, as they stand in the output.
struct CNavPacket::Head {
    Head() {
        frame.tag = Nav::kHeadTag;
        frame.channel = 1;
    }
    Nav::FrameHead frame{};
    uint8_t records[255];

    std::span<const uint8_t> bytes() const {
        return {reinterpret_cast<const uint8_t*>(this), sizeof frame + frame.extensionLength};
    }
};

namespace {

constexpr Nav::FrameType kPictureTypes[] = {Nav::kVideoI, Nav::kVideoP, Nav::kVideoB};

template <class T>
uint8_t low8(T value) {
    return static_cast<uint8_t>(value);
}
template <class T>
uint16_t low16(T value) {
    return static_cast<uint16_t>(value);
}

uint8_t* addPictureRecords(uint8_t* to, uint8_t interlace, uint32_t width, uint32_t height) {
    bool inEights = width % 8 == 0 && height % 8 == 0 && width <= 2047 && height <= 2047;
    to = write8(to, inEights ? Nav::kPictureSize : Nav::kPictureSizeLong);
    to = write8(to, interlace);
    if (inEights) return write8(write8(to, low8(width / 8)), low8(height / 8));
    return writeLe16(writeLe16(writeLe16(to, 0), low16(width)), low16(height));
}

uint8_t* addAudioRecord(uint8_t* to, const SGFrameInfo& frame) {
    const bool isLong = frame.bit_rate != 0;
    to = write8(to, isLong ? Nav::kAudioFormatLong : Nav::kAudioFormat);
    if (isLong) to = write8(to, 8);  // the record's size
    to = write8(to, low8(frame.channels));
    to = write8(to, low8(frame.frame_encode));
    to = write8(to, Nav::sampleRateCode(frame.sample_rate));
    if (!isLong) return to;
    to = write8(to, frame.bit_rate == 16000 ? 1 : frame.bit_rate == 32000 ? 2 : 0);
    return writeLe16(to, 0);
}

// 0: no record, or more blocks than any record can tell.
size_t splitRecordSize(const SGSplitInfo& split) {
    if (!split.flag || split.block_n < 1 || split.block_m < 1 || !split.pblock) return 0;
    const int64_t blocks = int64_t{split.block_n} * split.block_m;
    return blocks > 15 ? 0 : 8 + sizeof(SGBlockInfo) * static_cast<size_t>(blocks);
}

}  // namespace

int CNavPacket::CreateHeader(const SGHeaderInfo*, unsigned) {
    m_stream.m_nBaseTime = m_stream.m_nCurTime = get_current_utc_time();
    m_stream.m_nLastTime.reset();
    m_stream.m_nPassed = 0;
    return SG_ERR_NOERR;
}

int CNavPacket::InputData(const SGFrameInfo* frame, unsigned) {
    return write(frame, nullptr);
}

int CNavPacket::InputData(const SGFrameInfo* frame, Memory::CPacket& packet) {
    int error = write(frame, &packet);
    packet.resize(error == SG_ERR_MEMORY_OUT ? 0 : m_nFrameLength);
    return error;
}

int CNavPacket::write(const SGFrameInfo* frame, Memory::CPacket* packet) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    Stream stream = m_stream;
    Head head;
    if (frame->frame_type == SG_FRAME_TYPE_VIDEO) {
        if (int error = describeVideo(*frame, stream, head)) return error;
    } else if (frame->frame_type == SG_FRAME_TYPE_AUDIO || frame->frame_type == SG_FRAME_TYPE_EXT) {
        describeOther(*frame, stream, head);
    } else {
        return SG_ERR_PARAM_ERR;
    }
    addRecords(*frame, stream, head);
    time_t date = frame->frame_data;
    if (date == 0 && stream.m_nBaseTime != 0) date = stream.m_nCurTime;
    head.frame.date = get_current_nav_time(date);

    const uint64_t length =
        head.bytes().size() + uint64_t{frame->frame_size} + sizeof(Nav::FrameTail);
    if (length > INT32_MAX || (packet && length > packet->capacity())) return SG_ERR_MEMORY_OUT;
    head.frame.frameLength = static_cast<uint32_t>(length);
    head.frame.check = Nav::headCheck(head.frame);
    const Nav::FrameTail tail{Nav::kTailTag, head.frame.frameLength};

    m_dynamicBuffer.Clear();
    uint8_t* out = packet ? packet->getBuffer() : m_dynamicBuffer.extend(static_cast<int>(length));
    if (!out) return SG_ERR_MEMORY_OUT;
    uint8_t* to = writeBytes(out, head.bytes().data(), head.bytes().size());
    to = writeBytes(to, frame->frame_pointer, frame->frame_size);
    writeLe(to, tail);

    m_stream = stream;
    m_nFrameLength = head.frame.frameLength;
    Deliver({out, length});
    return SG_ERR_NOERR;
}

int CNavPacket::describeVideo(const SGFrameInfo& frame, Stream& stream, Head& head) const {
    const uint32_t kind = frame.frame_sub_type;
    if (kind == SG_FRAME_SUB_TYPE_I || kind == SG_FRAME_SUB_TYPE_JPEG_FRAME) {
        stream.m_bVideo = true;
        stream.m_nVEncodeType = frame.frame_encode;
        stream.m_nDeinterlace = frame.deinter_lace;
        stream.m_nWidth = frame.width;
        stream.m_nHeight = frame.heigth;
        stream.m_nFrameRate = frame.frame_rate;
    }
    if (!stream.m_bVideo) return SG_ERR_PARAM_ERR;

    if (frame.frame_encode == SG_ENCODE_VIDEO_JPEG)
        head.frame.type = Nav::kVideoJpeg;
    else if (kind < std::size(kPictureTypes))
        head.frame.type = kPictureTypes[kind];
    else
        head.frame.type = Nav::kVideoOther;

    head.frame.sequence = stream.m_nVFrameNum++;
    follow(frame, stream);
    if (frame.frame_time == 0 && !m_sourceTime && stream.m_nFrameRate != 0) {
        const PictureRate rate(stream.m_nFrameRate);
        const uint64_t next = stream.m_nVFrameNum;
        stream.m_nCurTime = stream.m_nBaseTime + static_cast<time_t>(rate.timeOf(next, 1));
        stream.m_nTimeOffset = low16(rate.timeOf(next - 1, 1000));
        head.frame.timeStamp = low16(stream.m_nTimeOffset);
    } else {
        stream.m_nCurTime = stream.m_nBaseTime + stream.m_nPassed / 1000;
        head.frame.timeStamp = low16(frame.frame_time);
    }
    return SG_ERR_NOERR;
}

// Pictures may count their time from anywhere, such as from when the camera was switched on, and
// anew when that happens again. B pictures step back, also over a gap that they were shown before.
void CNavPacket::follow(const SGFrameInfo& picture, Stream& stream) {
    constexpr int32_t kLongestStepBack = 5000;  // of B pictures that aren't marked
    const uint32_t time = picture.frame_time;
    if (time == 0 && stream.m_nLastTime) return;  // it tells none
    if (!stream.m_nLastTime && time) {
        if (stream.m_nBaseTime) stream.m_nBaseTime = get_current_utc_time();
        stream.m_nPassed = time % 1000;  // seconds change when the camera's do
    }
    const auto step = static_cast<int32_t>(time - stream.m_nLastTime.value_or(time));
    const bool isB = picture.frame_sub_type == SG_FRAME_SUB_TYPE_B;
    if (isB || step >= -kLongestStepBack) stream.m_nPassed += step;
    stream.m_nLastTime = time;
}

void CNavPacket::describeOther(const SGFrameInfo& frame, Stream& stream, Head& head) const {
    const bool isAudio = frame.frame_type == SG_FRAME_TYPE_AUDIO;
    head.frame.type = isAudio ? Nav::kAudio : Nav::kData;
    if (!isAudio) head.frame.subType = low8(frame.frame_sub_type);
    head.frame.sequence = stream.m_nAFrameNum++;
    head.frame.timeStamp =
        low16(frame.frame_time || m_sourceTime ? frame.frame_time : stream.m_nTimeOffset);
    if (!m_sourceTime || !stream.m_nLastTime) return;
    // Between a picture and its sound there may be a gap.
    const auto behindPicture = static_cast<int32_t>(frame.frame_time - *stream.m_nLastTime);
    stream.m_nCurTime = stream.m_nBaseTime + (stream.m_nPassed + behindPicture) / 1000;
}

void CNavPacket::addRecords(const SGFrameInfo& frame, const Stream& stream, Head& head) {
    uint8_t* to = head.records;
    if (frame.frame_type == SG_FRAME_TYPE_VIDEO && stream.m_nWidth && stream.m_nHeight &&
        stream.m_nVEncodeType) {
        to = addPictureRecords(to, low8(2 - stream.m_nDeinterlace), stream.m_nWidth,
                               stream.m_nHeight);
        to = write8(write8(to, Nav::kPlayback), 0);
        to = write8(to, Nav::videoCode(stream.m_nVEncodeType));
        to = write8(to, low8(stream.m_nFrameRate));
    }
    if (frame.frame_type == SG_FRAME_TYPE_AUDIO) to = addAudioRecord(to, frame);

    to = write8(to, Nav::kPayloadCheck);
    to = writeLe32(to, Nav::payloadCheck(Nav::kCheckSum32, bytesOf(frame)));
    to = write8(writeLe16(to, 0), Nav::kCheckSum32);

    const bool isRotated = frame.rotation_angle && frame.frame_sub_type == SG_FRAME_SUB_TYPE_I;
    const size_t behindSplit = (isRotated ? 4 : 0) + (frame.company_type ? 8 : 0);
    const size_t split = splitRecordSize(frame.split_info);
    // A picture of more blocks than the records can tell goes without their table.
    if (split && split + behindSplit <= static_cast<size_t>(std::end(head.records) - to)) {
        to = write8(to, Nav::kSplit);
        to = write8(write8(to, low8(frame.split_info.block_n)), low8(frame.split_info.block_m));
        to = writeLe16(writeLe16(to, low16(stream.m_nWidth)), low16(stream.m_nHeight));
        to = writeBytes(write8(to, 0), frame.split_info.pblock, split - 8);
    }
    if (isRotated) {
        to = write8(write8(to, Nav::kRotation), low8(frame.rotation_angle));
        to = writeLe16(to, 0);
    }
    if (frame.company_type) {
        to = writeLe16(write8(write8(to, Nav::kForeignStream), 0), frame.company_type);
        to = writeLe16(writeLe16(to, frame._3rdstream_header_length), 0);
    }
    head.frame.extensionLength = low8(to - head.records);
}

}  // namespace Norvale::Avpack
