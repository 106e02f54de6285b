#include "media/avpack/mkvpacket/Mkvpacket.h"

#include <array>

#include "media/avpack/core/VideoCodecs.h"
#include "media/avpack/mkvpacket/Ebml.h"
#include "media/avpack/tools/Clock.h"
#include "media/common/Annexb.h"
#include "media/common/AvcConfig.h"
#include "media/common/BitReader.h"
#include "media/common/Mpeg4Config.h"

namespace Norvale::Avpack {

using namespace Mkv;
using Media::AutoLock;

namespace {

constexpr uint32_t kWorkSize = 2 << 20;  // grows for larger frames
constexpr size_t kMaxHead = kMaxClusterHead + kMaxBlockHead;
constexpr size_t kMaxParameterSet = 255;
enum { kSps = 7, kPps = 8 };
constexpr uint64_t k2001 = 978307200;  // in seconds since 1970

bool isAvc(const SGFrameInfo& picture) {
    return videoCodec(picture.frame_encode).mkv == kMkvH264;
}

}  // namespace

CMkvPacket::CMkvPacket(unsigned type, const SGCreateParam* param)
    : CPackage(type, param), m_outBuffer(func_malloc, func_free, kWorkSize) {}

int CMkvPacket::Init() {
    AutoLock lock(m_lockData);
    m_file.emplace(File()).front.created =
        (static_cast<uint64_t>(get_current_utc_time()) - k2001) * 1000000000;
    return SG_ERR_NOERR;
}

int CMkvPacket::Deinit() {
    AutoLock lock(m_lockData);
    m_file.reset();
    return SG_ERR_NOERR;
}

int CMkvPacket::CreateHeader(const SGHeaderInfo*, unsigned) {
    AutoLock lock(m_lockData);
    if (!m_file || !m_outBuffer.data()) return SG_ERR_PARAM_ERR;
    deliverFront();
    m_file->m_nFileOffset = kFrontSize;
    return SG_ERR_NOERR;
}

int CMkvPacket::InputData(const SGFrameInfo* frame, unsigned) {
    AutoLock lock(m_lockData);
    if (!hasBytes(frame) || frame->frame_type != SG_FRAME_TYPE_VIDEO || !hasHeader())
        return SG_ERR_PARAM_ERR;
    return InputVideoData(*frame);
}

int CMkvPacket::InputVideoData(const SGFrameInfo& frame) {
    File& file = *m_file;
    std::span<const uint8_t> bytes = bytesOf(frame);
    const Media::PictureRate frameRate = file.track ? file.track->frameRate : frameRateOf(frame);
    const bool isKey = frame.frame_sub_type == SG_FRAME_SUB_TYPE_I;
    std::vector<uint8_t> config, trackEntry;
    if (file.track && frame.frame_encode != file.track->m_nVEncode) return SG_ERR_NOERR;
    if (!file.track || (isKey && isAvc(frame) && !file.hasParameterSets)) {
        config = takeConfig(frame, bytes);
        if (!isKey) return SG_ERR_NOERR;
        trackEntry = makeTrackEntry(frame, frameRate, config);
        const bool fits = trackEntry.size() <= kMaxTrackEntry;
        if (!file.track && !fits) return SG_ERR_MEMORY_OUT;
        // Longer ones are found in the pictures.
        if (file.track && (!fits || !Media::isComplete(config))) trackEntry.clear();
    }
    const std::span<uint8_t> picture = layOut(bytes, isAvc(frame));
    if (picture.empty()) return SG_ERR_MEMORY_OUT;
    makeRoomForCuePoint(file.cues);

    Track track = file.track.value_or(Track{frame.frame_encode, frameRate});
    if (!writePicture(track, picture, frame.frame_sub_type)) return SG_ERR_MEMORY_OUT;
    file.track = track;
    if (!trackEntry.empty()) {
        file.hasParameterSets = Media::isComplete(config);
        file.front.trackEntry = std::move(trackEntry);
        deliverFront();
    }
    return SG_ERR_NOERR;
}

// What the decoder must know first. H.264 parameter sets may come in frames of their own before the
// key frame, and stay in their frames; an MPEG-4 configuration is cut off the frame.
std::vector<uint8_t> CMkvPacket::takeConfig(const SGFrameInfo& frame,
                                            std::span<const uint8_t>& bytes) {
    if (frame.frame_encode == SG_ENCODE_VIDEO_MPEG4) {
        static constexpr uint8_t kBegin[] = {0xB5, 0xB0}, kEnd[] = {0xB3, 0xB6};
        const auto [config, picture] = Media::splitMpeg4KeyFrame(bytes, kBegin, kEnd);
        bytes = picture;
        return {config.begin(), config.end()};
    }
    if (!isAvc(frame)) return {};
    std::vector<uint8_t> all;
    for (const auto& [id, set] : keepParameterSets(bytes)) {
        all.insert(all.end(), {0, 0, 1});
        all.insert(all.end(), set.begin(), set.end());
    }
    std::vector<uint8_t> config = Media::makeAvcConfig(all);
    if (config.size() > kMaxConfig)  // decoders find the others in the pictures
        config =
            Media::makeAvcConfig(Media::findH264Unit(all, kSps), Media::findH264Unit(all, kPps));
    return config;
}

const CMkvPacket::ParameterSets& CMkvPacket::keepParameterSets(std::span<const uint8_t> frame) {
    for (const Media::NalUnit& unit : Media::NalUnits(frame)) {
        const int type = unit.h264Type();
        if ((type != kSps && type != kPps) || unit.bytes.size() > kMaxParameterSet) continue;
        Media::BitReader bits(unit.bytes);
        bits.skip(type == kSps ? 32 : 8);  // to its id
        const uint32_t id = bits.ue();
        if (id <= UINT8_MAX)
            m_file->parameterSets[{type, id}].assign(unit.bytes.begin(), unit.bytes.end());
    }
    return m_file->parameterSets;
}

// Puts a picture into the work buffer, as the file holds it and with room for the heads in front.
// Empty when it can't be held.
std::span<uint8_t> CMkvPacket::layOut(std::span<const uint8_t> picture, bool isH264) {
    const size_t room = isH264 ? Media::lengthPrefixedRoom(picture.size()) : picture.size();
    uint8_t* out = m_outBuffer.room(kMaxHead + room);
    if (!out) return {};
    out += kMaxHead;
    size_t size = isH264 ? Media::toLengthPrefixed(picture, {out, room}) : 0;
    if (size == 0) {  // without start codes it stays as it is
        size = picture.size();
        Media::writeBytes(out, picture.data(), size);
    }
    if (size > kMaxPicture) return {};
    return {out, size};
}

bool CMkvPacket::writePicture(Track& track, std::span<uint8_t> picture, uint32_t subType) {
    File& file = *m_file;
    const uint64_t number = track.m_nVideoNum++;
    const uint64_t now = track.frameRate.timeOf(number, 1000);
    const uint64_t clusterTime = now / 1000 * 1000;  // one for each second
    const auto time = static_cast<uint16_t>(now % 1000);
    const bool beginsCluster =
        number == 0 || track.frameRate.timeOf(number - 1, 1000) < clusterTime;

    uint8_t head[kMaxHead];
    uint8_t* end = head;
    if (beginsCluster) {
        end = writeClusterHead(head, clusterTime);
        track.m_ClusterIDPos = file.m_nFileOffset;
        track.clusterSize = static_cast<uint64_t>(end - head) - kClusterData;
    }
    const uint64_t placeInCluster = track.clusterSize;
    if (subType <= SG_FRAME_SUB_TYPE_B) {
        const uint8_t* block = end;
        end = writeBlockHead(end, picture.size(), time, subType == SG_FRAME_SUB_TYPE_I);
        track.clusterSize += static_cast<uint64_t>(end - block) + picture.size();
    } else {
        picture = picture.first(0);  // takes its time, but no place
    }
    if (beginsCluster) Ebml::writeSize(head + kClusterSize, track.clusterSize, Ebml::kLong);

    const auto headSize = static_cast<size_t>(end - head);
    uint8_t* const piece = picture.data() - headSize;
    Media::writeBytes(piece, head, headSize);
    if (!Append({piece, headSize + picture.size()}, file.m_nFileOffset)) return false;

    if (subType == SG_FRAME_SUB_TYPE_I)
        addCuePoint(file.cues, clusterTime + time, track.m_ClusterIDPos, placeInCluster);
    if (!beginsCluster) {  // the cluster has grown
        uint8_t size[Ebml::kLong];
        Ebml::writeSize(size, track.clusterSize, Ebml::kLong);
        Deliver(size, SeekOrigin::Begin, track.m_ClusterIDPos + kClusterSize);
    }
    return true;
}

int CMkvPacket::CreateTailer(const SGTailerInfo*, unsigned) {
    AutoLock lock(m_lockData);
    if (!hasHeader()) return SG_ERR_PARAM_ERR;
    File& file = *m_file;
    endCues(file.cues);
    file.front.end = file.m_nFileOffset;
    if (Append(file.cues, file.front.end)) file.front.m_nCueIDPos = file.m_nFileOffset;
    deliverFront();
    return SG_ERR_NOERR;
}

void CMkvPacket::deliverFront() {
    std::array<uint8_t, kFrontSize> front;
    writeFront(front, m_file->front);
    Deliver(front, SeekOrigin::Begin, 0);
}

}  // namespace Norvale::Avpack
