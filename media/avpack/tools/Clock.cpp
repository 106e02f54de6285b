#include "media/avpack/tools/Clock.h"

#include "media/common/NavFormat.h"

namespace Norvale::Avpack {

time_t get_current_utc_time() {
    return time(nullptr);
}

uint32_t get_current_mp4_time() {
    constexpr uint32_t kFrom1904To1970 = 2082844800;
    return static_cast<uint32_t>(get_current_utc_time()) + kFrom1904To1970;
}

uint32_t get_current_nav_time(time_t seconds) {
    if (seconds == 0) seconds = get_current_utc_time();
    std::tm date{};
    localtime_r(&seconds, &date);
    return Media::Nav::packDate(date);
}

}  // namespace Norvale::Avpack
