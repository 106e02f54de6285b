#pragma once

#include <cstdint>
#include <span>

// The two companded codes of ITU-T G.711, a byte for each 16-bit sample. The output has room for as
// many samples as the input holds.
namespace Norvale::Codec {

void g711a_Decode(std::span<const uint8_t> code, int16_t* pcm);
void g711u_Decode(std::span<const uint8_t> code, int16_t* pcm);
void g711a_Encode(std::span<const int16_t> pcm, uint8_t* code);

}  // namespace Norvale::Codec
