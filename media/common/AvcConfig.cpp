#include "media/common/AvcConfig.h"

#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Media {
namespace {

// Takes `count` sets, each behind its 16-bit length, off the front of `rest`.
std::vector<std::span<const uint8_t>> takeSets(std::span<const uint8_t>& rest, int count) {
    std::vector<std::span<const uint8_t>> sets;
    for (; count > 0; --count) {
        size_t length = rest.size() < 2 ? 0 : readBe16(rest.data());
        if (rest.size() < 2 + length) {
            rest = {};
            break;
        }
        sets.push_back(rest.subspan(2, length));
        rest = rest.subspan(2 + length);
    }
    return sets;
}

uint8_t* writeSet(uint8_t* to, std::span<const uint8_t> set) {
    to = writeBe16(to, static_cast<uint16_t>(set.size()));
    return writeBytes(to, set.data(), set.size());
}

}  // namespace

AvcConfig readAvcConfig(std::span<const uint8_t> record) {
    AvcConfig config;
    if (record.size() < 6) return config;
    config.profile = record[1];
    config.compatibility = record[2];
    config.level = record[3];
    config.lengthSize = (record[4] & 3) + 1;
    std::span<const uint8_t> rest = record.subspan(6);
    config.sps = takeSets(rest, record[5] & 0x1F);
    if (!rest.empty()) {
        int count = rest[0];
        rest = rest.subspan(1);
        config.pps = takeSets(rest, count);
    }
    return config;
}

std::vector<uint8_t> parameterSets(const AvcConfig& config) {
    std::vector<uint8_t> stream;
    for (const auto* sets : {&config.sps, &config.pps}) {
        if (sets->empty() || sets->front().empty()) continue;
        stream.insert(stream.end(), {0, 0, 0, 1});
        stream.insert(stream.end(), sets->front().begin(), sets->front().end());
    }
    return stream;
}

std::vector<uint8_t> makeAvcConfig(std::span<const uint8_t> sps, std::span<const uint8_t> pps) {
    if (sps.size() > UINT16_MAX) sps = {};
    if (pps.size() > UINT16_MAX) pps = {};
    std::vector<uint8_t> record(11 + sps.size() + pps.size());
    // Without an SPS: Main profile, level 3.
    static constexpr uint8_t kDefaults[] = {77, 0x40, 30};
    uint8_t* to = write8(record.data(), 1);
    to = writeBytes(to, sps.size() >= 4 ? &sps[1] : kDefaults, 3);
    to = write8(to, 0xFF);
    to = write8(to, 0xE0 | !sps.empty());
    to = writeSet(to, sps);
    to = write8(to, !pps.empty());
    writeSet(to, pps);
    return record;
}

std::vector<uint8_t> makeAvcConfig(std::span<const uint8_t> frame) {
    return makeAvcConfig(findH264Unit(frame, 7), findH264Unit(frame, 8));
}

}  // namespace Norvale::Media
