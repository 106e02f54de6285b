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
    std::lock_guard lock(m_mutex);
    m_parameterSets = std::move(sets);
}

void FlvPayload::SetAacConfig(const Media::AacConfig& config) {
    std::lock_guard lock(m_mutex);
    m_aacConfig = config;
}

Media::AacConfig FlvPayload::AacConfig() const {
    std::lock_guard lock(m_mutex);
    return m_aacConfig;
}

std::span<uint8_t> FlvPayload::Picture(std::span<const uint8_t> units, bool isKey,
                                       Media::LinkedBuffer& copies) const {
    std::lock_guard lock(m_mutex);
    const size_t front = isKey ? m_parameterSets.size() : 0;
    std::span<uint8_t> picture = roomFor(front + units.size(), copies);
    Media::writeBytes(picture.data(), m_parameterSets.data(), front);
    Media::writeBytes(picture.data() + front, units.data(), units.size());
    return picture.first(front + Media::toStartCodes(picture.subspan(front)));
}

std::span<uint8_t> FlvPayload::AacFrame(std::span<const uint8_t> raw,
                                        Media::LinkedBuffer& copies) const {
    const Media::AacConfig config = AacConfig();
    // ADTS has two bits for the profile. What doesn't fit extends low complexity, which is 1.
    const bool fits = config.objectType >= 1 && config.objectType <= 4;
    const auto profile = static_cast<uint8_t>(fits ? config.objectType - 1 : 1);
    std::span<uint8_t> frame = roomFor(Media::AdtsHeader::kSize + raw.size(), copies);
    uint8_t* behind = Media::adtsFor(config, raw.size(), profile).write(frame.data());
    Media::writeBytes(behind, raw.data(), raw.size());
    return frame;
}

}  // namespace Norvale::Avsplit
