#pragma once

#include <cstdint>
#include <ctime>

// The current time in the forms that containers store.
namespace Norvale::Avpack {

// Seconds since 1970.
time_t get_current_utc_time();

// Seconds since 1904-01-01, in 32 bits.
uint32_t get_current_mp4_time();

// Local time as the frame container packs it (Media::Nav::packDate): of the given seconds since
// 1970, or of now for 0.
uint32_t get_current_nav_time(time_t seconds);

}  // namespace Norvale::Avpack
