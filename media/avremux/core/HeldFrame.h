#pragma once

#include <cstdint>
#include <vector>

#include "media/avsplit/api/ToldFrame.h"

namespace Norvale::Avremux {

// A frame that waits, with bytes of its own: those of the parser don't last.
struct HeldFrame {
    HeldFrame(const SP_FRAME_INFO& source, const Avsplit::Told& told)
        : info(source),
          told(told),
          frame(copyOf(source.framePointer, source.frameLen)),
          stream(copyOf(source.streamPointer, source.streamLen)) {
        info.framePointer = frame.data();
        info.streamPointer = stream.data();
    }
    HeldFrame(HeldFrame&&) = default;  // a copy would point to the other's bytes

    SP_FRAME_INFO info;
    Avsplit::Told told;

  private:
    static std::vector<uint8_t> copyOf(const uint8_t* bytes, int32_t size) {
        return bytes && size > 0 ? std::vector<uint8_t>(bytes, bytes + size)
                                 : std::vector<uint8_t>();
    }
    std::vector<uint8_t> frame, stream;
};

}  // namespace Norvale::Avremux
