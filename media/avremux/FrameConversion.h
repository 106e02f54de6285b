#pragma once

#include <memory>

#include "media/avpack/include/AvpackComponents.h"
#include "media/avremux/audio/AudioToMpeg2.h"
#include "media/avremux/include/avremux.h"
#include "media/avsplit/include/AvsplitComponents.h"
#include "platform/component/Buffer.h"
#include "platform/component/ComPtr.h"

namespace Norvale::Avremux {

// A conversion by the components of the parser and of the packager, which gives a packet for each
// frame put in. Results are SCERR_ codes.
class FrameConversion {
  public:
    using Ptr = std::unique_ptr<FrameConversion>;

    // To SC_TS_NEW or SC_PS_NEW.
    static int Open2(SC_TYPE type, Ptr& conversion);

    int PutOneFrame(const void* data, size_t length);
    // The packets of all frames that were put in since the last time, as far as there is room.
    int GetOneFrame(Memory::CPacket& packet);

  private:
    using Frame = Memory::TSharedPtr<Avsplit::IAvsplitData>;
    void convert(Component::AttrMap& frame, std::span<const uint8_t> body, Memory::CPacket& packet);
    // Whole frames, with what they are in the attributes; empty like CAudioToMpeg2's.
    std::span<const uint8_t> toMpegAudio(Component::AttrMap& frame, std::span<const uint8_t> body);

    Component::TComPtr<Avsplit::IAvsplit> m_spAvsplit;
    Component::TComPtr<Avpack::IAvpack> m_spAvpack;
    Payload m_payload;
    CAudioToMpeg2 m_audioToMpeg2;
    Memory::CBuffer m_spDataBuffer;  // put in and not yet read
};

}  // namespace Norvale::Avremux
