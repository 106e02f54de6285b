#include "platform/infra/CodePage936.h"

#include <array>
#include <cstddef>

namespace Norvale::Utils {
namespace {

#include "platform/infra/CodePage936Table.inc"

constexpr unsigned kFirstLead = 0x81;
constexpr unsigned kFirstTrail = 0x40;
constexpr unsigned kLeads = std::size(kCharacters);
constexpr unsigned kTrails = std::size(kCharacters[0]) - 1;

constexpr auto kCodes = [] {
    std::array<uint16_t, 0x10000> codes{};
    for (unsigned lead = 0; lead < kLeads; ++lead)
        for (unsigned trail = 0; trail < kTrails; ++trail)
            codes[kCharacters[lead][trail]] =
                static_cast<uint16_t>((kFirstLead + lead) << 8 | (kFirstTrail + trail));
    for (size_t i = 0; i + 2 < std::size(kSimilar); i += 2)
        codes[kSimilar[i]] = codes[kSimilar[i + 1]];
    // These go into a text as single bytes.
    for (unsigned character = 0; character < 0x100; ++character) codes[character] = 0;
    return codes;
}();

}  // namespace

char16_t codePage936Character(uint8_t lead, uint8_t trail) {
    unsigned row = lead - kFirstLead, column = trail - kFirstTrail;
    if (row >= kLeads || column >= kTrails || kCharacters[row][column] == u'.') return 0;
    return kCharacters[row][column];
}

uint16_t codePage936Code(char16_t character) {
    return kCodes[character];
}

}  // namespace Norvale::Utils
