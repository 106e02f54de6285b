#include "media/avsplit/streams/FlvPayload.h"

#include <new>

#include "media/common/Annexb.h"
#include "media/common/AvcConfig.h"

namespace Norvale::Avsplit {
namespace {

std::span<uint8_t> roomFor(size_t size, Media::LinkedBuffer& copies) {
    if (size == 0) return {};
    uint8_t* room = copies.InsertRoom(static_cast<int>(size));
    if (!room) throw std::bad_alloc();
    return {room, size};
}

}  // namespace

void FlvPayload::SetAvcConfig(std::span<const uint8_t> record) {
    std::vector<uint8_t> sets = Media::parameterSets(Media::readAvcConfig(record));
    if (!m_parameterSets || *m_parameterSets != sets)
        m_parameterSets = std::make_shared<const std::vector<uint8_t>>(std::move(sets));
}

std::span<uint8_t> FlvPayload::Picture(std::span<const uint8_t> units, bool isKey,
                                       Media::LinkedBuffer& copies) const {
    std::span<const uint8_t> front;
    if (isKey && m_parameterSets) front = *m_parameterSets;
    std::span<uint8_t> picture = roomFor(front.size() + units.size(), copies);
    Media::writeBytes(picture.data(), front.data(), front.size());
    Media::writeBytes(picture.data() + front.size(), units.data(), units.size());
    return picture.first(front.size() + Media::toStartCodes(picture.subspan(front.size())));
}

std::span<uint8_t> FlvPayload::AacFrame(std::span<const uint8_t> raw,
                                        Media::LinkedBuffer& copies) const {
    // ADTS has two bits for the profile. What doesn't fit extends low complexity, which is 1.
    const bool fits = m_aacConfig.objectType >= 1 && m_aacConfig.objectType <= 4;
    const auto profile = static_cast<uint8_t>(fits ? m_aacConfig.objectType - 1 : 1);
    std::span<uint8_t> frame = roomFor(Media::AdtsHeader::kSize + raw.size(), copies);
    uint8_t* behind = Media::adtsFor(m_aacConfig, raw.size(), profile).write(frame.data());
    Media::writeBytes(behind, raw.data(), raw.size());
    return frame;
}

}  // namespace Norvale::Avsplit
