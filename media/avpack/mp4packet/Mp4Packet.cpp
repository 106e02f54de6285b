#include "media/avpack/mp4packet/Mp4Packet.h"

#include <algorithm>
#include <utility>

#include "media/avpack/mp4packet/MovieBox.h"
#include "media/avpack/tools/Clock.h"
#include "media/common/Annexb.h"
#include "media/common/AvcConfig.h"

namespace Norvale::Avpack {

using namespace Mp4;
using Media::AutoLock;

namespace {

constexpr uint32_t kWorkSize = 3 << 20;  // grows for larger frames
constexpr uint32_t kMaxSnapshot = 3 << 20;
constexpr uint32_t kBoxHead = 8;

uint32_t traitsOf(unsigned type) {
    const bool isQuickTime = type == SG_STREAM_TYPE_MOV || type == SG_STREAM_TYPE_MOV_64;
    const bool is64Bit = type == SG_STREAM_TYPE_MP4_64 || type == SG_STREAM_TYPE_MOV_64;
    return (isQuickTime ? kQuickTime : kIso) | (is64Bit ? k64Bit : k32Bit);
}

uint8_t* writeBoxHead(uint8_t* to, uint64_t size, const char* code) {
    return Media::writeBytes(Media::writeBe32(to, static_cast<uint32_t>(size)), code, 4);
}

void writeFileType(BoxWriter& out, bool isQuickTime) {
    const size_t ftyp = out.open("ftyp");
    out.putCode(isQuickTime ? "qt  " : "isom");
    out.put32(512);
    if (isQuickTime)
        out.putCode("qt  ");
    else
        for (const char* brand : {"isom", "iso2", "avc1", "mp41"}) out.putCode(brand);
    out.close(ftyp);
}

size_t sizeOf(const Movie& movie) {
    BoxWriter counter;
    writeMovie(counter, movie);
    return counter.size();
}

// The movie box, laid out in the buffer; empty when memory runs out.
std::span<uint8_t> movieBox(const Movie& movie, WorkBuffer& buffer) {
    const size_t size = sizeOf(movie);
    uint8_t* to = buffer.room(size);
    if (!to) return {};
    BoxWriter out(to);
    writeMovie(out, movie);
    return {to, size};
}

}  // namespace

CMp4Packet::CMp4Packet(unsigned type, const SGCreateParam* param)
    : CPackage(type, param),
      m_traits(traitsOf(type)),
      m_hasMdatPerSample(type == SG_STREAM_TYPE_MP4_NOSEEK),
      m_outBuffer(func_malloc, func_free, kWorkSize),
      m_backupBuffer(func_malloc, func_free),
      m_tailerBuffer(func_malloc, func_free) {}

int CMp4Packet::Init() {
    AutoLock lock(m_lockData);
    m_file.emplace(File()).movie.created = get_current_mp4_time();
    return SG_ERR_NOERR;
}

int CMp4Packet::Deinit() {
    AutoLock lock(m_lockData);
    m_file.reset();
    return SG_ERR_NOERR;
}

int CMp4Packet::CreateHeader(const SGHeaderInfo* header, unsigned) {
    AutoLock lock(m_lockData);
    const uint32_t reserved = header ? header->pre_header_len : 0;
    if (!m_file || !m_outBuffer.data() || reserved > UINT32_MAX - kBoxHead) return SG_ERR_PARAM_ERR;
    BoxWriter out(m_outBuffer.data());
    writeFileType(out, m_traits & kQuickTime);
    if (!Append({m_outBuffer.data(), out.size()}, m_file->m_nFileOffset)) return SG_ERR_MEMORY_OUT;
    m_file->m_nFreeOffset = m_file->m_nFileOffset;
    m_file->reserved = reserved;
    m_file->m_nFileOffset += writeFree(reserved);
    m_file->m_nMdatOffset = m_file->m_nFileOffset;
    if (!m_hasMdatPerSample) Append(mdatHead(), m_file->m_nFileOffset);
    return SG_ERR_NOERR;
}

int CMp4Packet::InputData(const SGFrameInfo* frame, unsigned) {
    AutoLock lock(m_lockData);
    if (!hasBytes(frame) || !hasHeader()) return SG_ERR_PARAM_ERR;
    if (frame->frame_type < SG_FRAME_TYPE_VIDEO || frame->frame_type > SG_FRAME_TYPE_EXT)
        return SG_ERR_PARAM_ERR;
    const Codec* codec = findCodec(*frame);
    if (!codec) return SG_ERR_NOERR;
    if (!(codec->traits & kAudio)) return writeFrame(*codec, *frame);
    // Sources may give several frames at once, or cut them; each is a sample of its own.
    const Media::JoinedSound sound =
        m_file->joiner.join(soundKind(*frame), bytesOf(*frame), m_sourceTime);
    int error = SG_ERR_NOERR;
    for (const Media::SoundFrame& whole : sound.frames) {
        const SGFrameInfo single = withFrame(*frame, whole);
        m_sourceTime = whole.time;
        if (whole.rate && !std::exchange(m_file->hasSoundHeader, true))
            dropLeftovers(*codec, single);
        if (!error) error = writeFrame(*codec, single);
    }
    return error;
}

// What is left of a frame may come first. It has no header, and a track in the format that the host
// tells instead takes none of the frames behind it, or has them last too long.
void CMp4Packet::dropLeftovers(const Codec& codec, const SGFrameInfo& first) {
    constexpr uint32_t kMost = 10;
    std::optional<Track>& track = m_file->movie.tracks[codec.frameType - 1];
    const bool isSame =
        track && track->takes(codec, first) && track->sampleDuration == sampleCount(first);
    if (track && track->sizes.count() < kMost && !isSame) track.reset();
}

int CMp4Packet::writeFrame(const Codec& codec, const SGFrameInfo& frame) {
    Sample sample(codec, frame);
    const auto& track = m_file->movie.tracks[codec.frameType - 1];
    const bool mayBegin =
        codec.traits & kVideo ? sample.isKey : m_file->movie.tracks[0].has_value();
    if (track ? !track->takes(codec, frame) : !mayBegin) return SG_ERR_NOERR;
    if (track && sample.isKey && track->lacksParameterSets()) {
        std::vector<uint8_t> config = Media::makeAvcConfig(sample.bytes);
        if (Media::isComplete(config)) sample.config = std::move(config);
    }
    return writeSample(codec, frame, std::move(sample));
}

int CMp4Packet::writeSample(const Codec& codec, const SGFrameInfo& frame, Sample sample) {
    const bool isH264 = codec.traits & kH264;
    const size_t head = m_hasMdatPerSample ? kBoxHead : 0;
    size_t size = sample.bytes.size();
    const size_t room = isH264 ? Media::lengthPrefixedRoom(size) : size;
    uint8_t* out = m_outBuffer.room(head + room);
    if (!out) return SG_ERR_MEMORY_OUT;
    if (isH264)
        size = Media::toLengthPrefixed(sample.bytes, {out + head, room});
    else
        Media::writeBytes(out + head, sample.bytes.data(), size);
    if (size == 0) return SG_ERR_NOERR;
    const uint64_t position = m_file->m_nFileOffset + head;
    if (m_traits & k32Bit && position + size > 1ull << 32) return SG_ERR_MEMORY_OUT;
    if (head) writeBoxHead(out, head + size, "mdat");

    std::optional<Track>& slot = m_file->movie.tracks[codec.frameType - 1];
    std::optional<Track> begun;
    Track& track = slot ? *slot : begun.emplace(codec, frame, m_traits, m_sourceTime);
    track.prepare();
    // The index gets the sample once it is out, so that a callback that asks for the index finds it
    // in step with the file.
    if (!Append({out, head + size}, m_file->m_nFileOffset)) return SG_ERR_MEMORY_OUT;
    track.add(std::move(sample), size, position, m_sourceTime, m_delay);
    if (begun) slot = std::move(begun);
    return SG_ERR_NOERR;
}

int CMp4Packet::CreateTailer(const SGTailerInfo*, unsigned) {
    AutoLock lock(m_lockData);
    if (!hasHeader()) return SG_ERR_PARAM_ERR;
    const auto moov = movieBox(m_file->movie, m_tailerBuffer);
    if (moov.empty()) return SG_ERR_MEMORY_OUT;
    uint64_t position = m_file->m_nFileOffset;
    if (moov.size() <= m_file->reserved) {
        const auto left = static_cast<uint32_t>(m_file->reserved - moov.size());
        position = m_file->m_nFreeOffset + writeFree(left);
    }
    if (!Append(moov, position)) saveIndex(moov.size());
    if (!m_hasMdatPerSample) Deliver(mdatHead(), SeekOrigin::Begin, m_file->m_nMdatOffset);
    return SG_ERR_NOERR;
}

// On a full disk the index takes the place of the last samples: nothing plays without it. Users who
// keep an index themselves have a better use for that place.
void CMp4Packet::saveIndex(uint64_t size) {
    const bool isKept = m_backupBuffer.data() && size <= kMaxSnapshot;
    const uint64_t begin = m_file->m_nMdatOffset + mdatHead().size();
    if (isKept || size > m_file->m_nFileOffset - begin) return;
    m_file->m_nFileOffset -= size;
    uint64_t last = 0;  // where the last sample stands that stays
    for (auto& track : m_file->movie.tracks)
        if (track) last = std::max(last, track->loseFrom(m_file->m_nFileOffset));
    if (m_hasMdatPerSample) {  // what is left of the lost ones goes into the last box
        if (!last) return;
        uint8_t head[kBoxHead];
        writeBoxHead(head, m_file->m_nFileOffset - last + kBoxHead, "mdat");
        Deliver(head, SeekOrigin::Begin, last - kBoxHead);
    }
    Deliver(movieBox(m_file->movie, m_tailerBuffer), SeekOrigin::Begin, m_file->m_nFileOffset);
}

int CMp4Packet::GetFileHeader(SGOutputData* output) {
    AutoLock lock(m_lockData);
    if (!m_file || sizeOf(m_file->movie) > kMaxSnapshot) return 0;
    const auto moov = movieBox(m_file->movie, m_backupBuffer);
    if (moov.empty()) return SG_ERR_PARAM_ERR;
    output->data_pointer = moov.data();
    output->data_size = static_cast<int32_t>(moov.size());
    output->offset_type = static_cast<int32_t>(SeekOrigin::Begin);
    output->offset_pos = static_cast<uint32_t>(m_file->m_nFileOffset);
    output->offset_pos64 = static_cast<int64_t>(m_file->m_nFileOffset);
    return output->data_size;
}

// Writes the free box, which is of any size, in pieces. Returns how long it is.
uint64_t CMp4Packet::writeFree(uint32_t room) {
    const uint64_t size = uint64_t{kBoxHead} + room;
    uint8_t* piece = m_outBuffer.data();
    std::memset(piece, 0, std::min(size, uint64_t{kWorkSize}));
    writeBoxHead(piece, size, "free");
    for (uint64_t done = 0; done < size; done += kWorkSize) {
        Deliver({piece, std::min(size - done, uint64_t{kWorkSize})}, SeekOrigin::Begin,
                m_file->m_nFreeOffset + done);
        std::memset(piece, 0, kBoxHead);
    }
    return size;
}

// The head of the one mdat, which reaches from its own place to the end of the file.
std::span<const uint8_t> CMp4Packet::mdatHead() {
    uint8_t* const head = m_outBuffer.data();
    const bool is64Bit = m_traits & k64Bit;
    const uint64_t size =
        std::max<uint64_t>(m_file->m_nFileOffset - m_file->m_nMdatOffset, is64Bit ? 16 : kBoxHead);
    uint8_t* end = writeBoxHead(head, is64Bit ? 1 : size, "mdat");
    if (is64Bit) end = Media::writeBe64(end, size);
    return {head, end};
}

}  // namespace Norvale::Avpack
