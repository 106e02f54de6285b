#include "media/common/AvcConfig.h"

#include <algorithm>

#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Media {
namespace {

using Sets = std::vector<std::span<const uint8_t>>;

// Takes `count` sets, each behind its 16-bit length, off the front of `rest`.
Sets takeSets(std::span<const uint8_t>& rest, int count) {
    Sets sets;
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

// All H.264 units of a type, each once, as far as a record can tell their length and number.
Sets findSets(std::span<const uint8_t> frame, int type, size_t most) {
    Sets sets;
    for (const NalUnit& unit : NalUnits(frame)) {
        const auto isSame = [&](auto set) { return std::ranges::equal(set, unit.bytes); };
        if (unit.h264Type() == type && unit.bytes.size() <= UINT16_MAX && sets.size() < most &&
            std::ranges::none_of(sets, isSame))
            sets.push_back(unit.bytes);
    }
    return sets;
}

// A length of 0 stands for a missing set.
uint8_t* writeSets(uint8_t* to, const Sets& sets) {
    if (sets.empty()) return writeBe16(to, 0);
    for (const std::span<const uint8_t> set : sets) {
        to = writeBe16(to, static_cast<uint16_t>(set.size()));
        to = writeBytes(to, set.data(), set.size());
    }
    return to;
}

size_t sizeOf(const Sets& sets) {
    size_t size = sets.empty() ? 2 : 0;
    for (const std::span<const uint8_t> set : sets) size += 2 + set.size();
    return size;
}

std::vector<uint8_t> makeRecord(const Sets& sps, const Sets& pps) {
    std::vector<uint8_t> record(7 + sizeOf(sps) + sizeOf(pps));
    // Without an SPS: Main profile, level 3.
    static constexpr uint8_t kDefaults[] = {77, 0x40, 30};
    uint8_t* to = write8(record.data(), 1);
    to = writeBytes(to, !sps.empty() && sps[0].size() >= 4 ? &sps[0][1] : kDefaults, 3);
    to = write8(to, 0xFF);
    to = write8(to, static_cast<uint8_t>(0xE0 | sps.size()));
    to = writeSets(to, sps);
    to = write8(to, static_cast<uint8_t>(pps.size()));
    writeSets(to, pps);
    return record;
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

bool isComplete(std::span<const uint8_t> record) {
    const AvcConfig config = readAvcConfig(record);
    return !config.sps.empty() && !config.pps.empty();
}

std::vector<uint8_t> parameterSets(const AvcConfig& config) {
    constexpr size_t kLongest = 128 << 10;  // they are copied for every key frame
    std::vector<uint8_t> stream;
    for (const auto* sets : {&config.sps, &config.pps}) {
        for (const std::span<const uint8_t> set : *sets) {
            if (set.empty() || stream.size() + set.size() > kLongest) continue;
            stream.insert(stream.end(), {0, 0, 0, 1});
            stream.insert(stream.end(), set.begin(), set.end());
        }
    }
    return stream;
}

std::vector<uint8_t> makeAvcConfig(std::span<const uint8_t> sps, std::span<const uint8_t> pps) {
    const auto asSets = [](std::span<const uint8_t> set) {
        return set.empty() || set.size() > UINT16_MAX ? Sets{} : Sets{set};
    };
    return makeRecord(asSets(sps), asSets(pps));
}

std::vector<uint8_t> makeAvcConfig(std::span<const uint8_t> frame) {
    constexpr size_t kMostSps = 31, kMostPps = 255;
    return makeRecord(findSets(frame, 7, kMostSps), findSets(frame, 8, kMostPps));
}

}  // namespace Norvale::Media
