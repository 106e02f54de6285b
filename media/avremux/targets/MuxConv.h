#pragma once

#include <vector>

#include "media/avpack/core/VideoCodecs.h"
#include "media/avremux/core/Output.h"
#include "media/avremux/core/StreamConv.h"

namespace Norvale::Avremux {

// The base of the targets with muxers of this library's own: one piece of output for each frame,
// from the first key picture on, without the B pictures that can be left out. Behind a key picture
// that the container can't carry nothing comes until the next one, sound neither.
class MuxConv : public IStreamConv {
  public:
    MuxConv(Avpack::SG_STREAM_TYPE container, IOutput& output)
        : m_container(container), m_output(output) {}
    bool StreamConv(const SGFrameInfo& frame, Time time, int64_t delay) final;
    void EndInput() final { deliver(addLastSound()); }

  protected:
    // Lay the frame out in room() and return the bytes written; 0 when it can't be carried. The
    // time of sound, if the source tells it, counts from the last picture.
    virtual size_t addPicture(const SGFrameInfo& frame, Media::PictureStep step) = 0;
    virtual size_t addSound(const SGFrameInfo& frame, Time time) = 0;
    // What waits for more sound, at the end or before a pause.
    virtual size_t addLastSound() { return 0; }
    // Of the last picture, in the output.
    virtual uint64_t pictureTime() const = 0;

    // Enough for the packets of a frame of that size.
    std::span<uint8_t> room(size_t frameSize);

  private:
    bool deliver(size_t size);  // what was laid out

    const Avpack::SG_STREAM_TYPE m_container;
    IOutput& m_output;
    std::vector<uint8_t> m_buffer;
    bool m_bFindIFrame = false;
    Time m_begin, m_lastPicture;  // the times of the first and the last picture in the output
    Time m_lastHeard;             // when the last sound came, by the times of the frames
};

}  // namespace Norvale::Avremux
