#include "media/avpack/avipacket/AviPacket.h"

#include <algorithm>

#include "media/common/Bytes.h"

namespace Norvale::Avpack {

using namespace Media;

namespace {

constexpr uint32_t kRiffLimit = 1 << 30;  // the frame that crosses it is the RIFF's last one
constexpr uint64_t kSilence = 9600;       // bytes at once, whole samples of any format
constexpr uint32_t kListHead = sizeof(Avi_List);

// Makes sure that one more entry finds room, so that adding it can't fail.
template <class Entry>
void prepare(std::vector<Entry>& entries) {
    if (entries.size() == entries.capacity()) entries.reserve(2 * entries.size() + 1024);
}

template <class Record>
std::span<const uint8_t> asBytes(const Record* records, size_t count = 1) {
    return {reinterpret_cast<const uint8_t*>(records), count * sizeof(Record)};
}

}  // namespace

bool CAviPacket::CAviRiff::hasRoomFor(uint64_t chunkSize) const {
    const uint64_t entries = ix[kAviVideo].size() + ix[kAviAudio].size() + 1;
    const uint64_t indexes = entries * (sizeof(stdindex_entry) + sizeof(Avi_Idx1Entry)) +
                             2 * sizeof(Avi_Record<Avi_IndexHead>) + sizeof(Avi_Chunk);
    return size + chunkSize + indexes <= UINT32_MAX;
}

int CAviPacket::Init() {
    m_riff.reset();
    m_hdrlList = {};
    m_waiting = {};
    m_lastPicture = 0;
    return SG_ERR_NOERR;
}

int CAviPacket::CreateHeader(const SGHeaderInfo*, unsigned) {
    m_riff.emplace(0, 2 * kListHead + CAviHdrlList::kSize);
    writeRiffHead();
    writeHeaders(m_hdrlList);
    writeMoviHead(m_riff->size);
    return SG_ERR_NOERR;
}

int CAviPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!m_riff || !frame || !frame->frame_pointer || !isTaken(*frame, m_sourceTime))
        return SG_ERR_NOERR;
    if (m_waiting.empty() && !m_hdrlList.gapBefore(*frame, m_sourceTime))
        return write(*frame, m_sourceTime);
    m_waiting.put(*frame, m_sourceTime, m_hdrlList.duration(*frame));
    return writeWaiting(false);
}

// Behind the first RIFF sound can only begin in its place, which needs the source's time.
bool CAviPacket::isTaken(const SGFrameInfo& frame, std::optional<int64_t> time) const {
    const bool canBegin = m_riff->isFirst() || time;
    return m_hdrlList.hasStream(frame) || (canBegin && m_hdrlList.canBegin(frame));
}

// Up to the first frame that may still turn out not to follow a gap; at the end of the file, all.
int CAviPacket::writeWaiting(bool isEnd) {
    int error = SG_ERR_NOERR;
    while (!m_waiting.empty()) {
        const WaitingFrames::Frame& next = m_waiting.front();
        if (!isEnd && m_hdrlList.gapBefore(next.info, next.due) &&
            !m_waiting.hasWaitedFor(m_hdrlList.gapBefore(next.info, next.told)))
            break;
        WaitingFrames::Frame frame = m_waiting.takeFront();
        // Due before the last one: pictures weren't held up, they come more often than before.
        if (frame.info.frame_type == SG_FRAME_TYPE_VIDEO &&
            frame.due < m_lastPicture - Media::kTicksPerSecond / 5)
            frame.due = frame.told;
        if (!isTaken(frame.info, frame.due)) continue;  // what waited with it began the sound
        if (const int failed = write(frame.info, frame.due)) error = failed;
    }
    return error;
}

int CAviPacket::write(const SGFrameInfo& frame, std::optional<int64_t> time) {
    if (time && frame.frame_type == SG_FRAME_TYPE_VIDEO) m_lastPicture = *time;
    if (time)
        if (const int error = fillGap(frame, *time)) return error;
    return addFrame(frame, time);
}

// What was written of this stays when the disk is full: the rest is missing before the next frame.
int CAviPacket::fillGap(const SGFrameInfo& frame, int64_t time) {
    SGFrameInfo filler = frame;
    int error = SG_ERR_NOERR;
    if (frame.frame_type == SG_FRAME_TYPE_VIDEO) {
        filler.frame_size = 0;  // the picture before stays
        filler.frame_sub_type = SG_FRAME_SUB_TYPE_P;
        for (uint32_t left = m_hdrlList.missingPictures(time); left && !error; --left)
            error = addFrame(filler, time);
        return error;
    }
    uint64_t missing = m_hdrlList.missingSound(time);
    if (!missing) return error;
    std::vector<uint8_t> silence(std::min(missing, kSilence), m_hdrlList.silence());
    filler.frame_pointer = silence.data();
    for (; missing && !error; missing -= filler.frame_size) {
        filler.frame_size = static_cast<uint32_t>(std::min(missing, kSilence));
        error = addFrame(filler, time);
    }
    return error;
}

int CAviPacket::addFrame(const SGFrameInfo& frame, std::optional<int64_t> time) {
    const AviStream stream = frame.frame_type == SG_FRAME_TYPE_VIDEO ? kAviVideo : kAviAudio;
    const uint64_t size = sizeof(Avi_Chunk) + uint64_t{frame.frame_size} + frame.frame_size % 2;
    if (size > INT32_MAX || !m_riff->hasRoomFor(size)) return SG_ERR_MEMORY_OUT;
    m_outputBuffer.Clear();
    uint8_t* const chunk = m_outputBuffer.extend(static_cast<int>(size));
    if (!chunk) return SG_ERR_MEMORY_OUT;
    uint8_t* to = writeLe(chunk, Avi_Chunk{kAviChunkIds[stream], frame.frame_size});
    to = writeBytes(to, frame.frame_pointer, frame.frame_size);
    if (to < chunk + size) *to = 0;

    prepare(m_riff->ix[stream]);
    if (m_riff->isFirst()) prepare(m_riff->idx1);
    const uint32_t offset = m_riff->size - m_riff->movi;
    if (!append({chunk, size})) return SG_ERR_MEMORY_OUT;
    addToIndexes(frame, stream, offset);
    const bool isBegun = m_hdrlList.hasStream(frame), isFull = m_riff->size > kRiffLimit;
    m_hdrlList.InputFrame(frame, time);
    if (isFull) endRiff();
    // For a file that breaks off: readers must know its streams, and that more RIFFs follow.
    if (!isBegun || isFull) writeHeaders(m_hdrlList.unfinished());
    if (!isFull) return SG_ERR_NOERR;
    m_riff.emplace(m_riff->position + m_riff->size, 2 * kListHead);
    writeRiffHead();
    writeMoviHead(m_riff->size);
    return SG_ERR_NOERR;
}

int CAviPacket::CreateTailer(const SGTailerInfo*, unsigned) {
    if (!m_riff) return SG_ERR_NOERR;
    const int error = writeWaiting(true);
    endRiff();
    writeHeaders(m_hdrlList);
    m_riff.reset();
    return error;
}

void CAviPacket::addToIndexes(const SGFrameInfo& frame, AviStream stream, uint32_t offset) {
    const bool isVideo = stream == kAviVideo;
    const bool isP = isVideo && frame.frame_sub_type == SG_FRAME_SUB_TYPE_P;
    m_riff->ix[stream].push_back(
        {offset + uint32_t{sizeof(Avi_Chunk)}, frame.frame_size | (isP ? 1u << 31 : 0)});
    if (!m_riff->isFirst()) return;
    const bool isKey = !isVideo || frame.frame_sub_type == SG_FRAME_SUB_TYPE_I;
    m_riff->idx1.push_back({kAviChunkIds[stream], isKey ? 0x10u : 0, offset, frame.frame_size});
}

void CAviPacket::endRiff() {
    // A file that ends within the limit is plain AVI, without standard indexes.
    if (!m_riff->isFirst() || m_riff->size > kRiffLimit) {
        writeStandardIndex(kAviVideo);
        writeStandardIndex(kAviAudio);
    }
    const uint32_t moviEnd = m_riff->size;
    if (m_riff->isFirst()) {
        const auto entries = asBytes(m_riff->idx1.data(), m_riff->idx1.size());
        const Avi_Chunk head{riffCode("idx1"), static_cast<uint32_t>(entries.size())};
        appendIndex(asBytes(&head), entries);
    }
    writeRiffHead();
    writeMoviHead(moviEnd);
}

void CAviPacket::writeStandardIndex(AviStream stream) {
    const auto count = static_cast<uint32_t>(m_riff->ix[stream].size());
    if (!count) return;
    const auto entries = asBytes(m_riff->ix[stream].data(), count);
    Avi_Record<Avi_IndexHead> head{riffCode(stream == kAviVideo ? "ix00" : "ix01")};
    head.size += static_cast<uint32_t>(entries.size());
    head.data = {.wLongsPerEntry = 2,
                 .bIndexType = 1,
                 .nEntriesInUse = count,
                 .dwChunkId = kAviChunkIds[stream],
                 .qwBaseOffset = m_riff->position + m_riff->movi};
    const uint32_t size = head.size + uint32_t{sizeof(Avi_Chunk)};
    const uint64_t position = m_riff->position + m_riff->size;
    if (appendIndex(asBytes(&head), entries))
        m_hdrlList.InputEntry(stream, {position, size, count});
}

// Goes without the index when there is no room for all of it.
bool CAviPacket::appendIndex(std::span<const uint8_t> head, std::span<const uint8_t> entries) {
    const uint32_t begin = m_riff->size;
    if (append(head) && append(entries)) return true;
    m_riff->size = begin;
    return false;
}

void CAviPacket::writeRiffHead() {
    const Avi_List head{riffCode("RIFF"), m_riff->size - 8,
                        riffCode(m_riff->isFirst() ? "AVI " : "AVIX")};
    Deliver(asBytes(&head), SeekOrigin::Begin, m_riff->position);
}

void CAviPacket::writeHeaders(const CAviHdrlList& list) {
    Deliver(list.Write(), SeekOrigin::Begin, kListHead);
}

void CAviPacket::writeMoviHead(uint32_t end) {
    const Avi_List head{riffCode("LIST"), end - m_riff->movi, riffCode("movi")};
    Deliver(asBytes(&head), SeekOrigin::Begin, m_riff->position + m_riff->movi + 4 - sizeof head);
}

bool CAviPacket::append(std::span<const uint8_t> bytes) {
    uint64_t end = m_riff->position + m_riff->size;
    if (!bytes.empty() && !Append(bytes, end)) return false;
    m_riff->size += static_cast<uint32_t>(bytes.size());
    return true;
}

}  // namespace Norvale::Avpack
