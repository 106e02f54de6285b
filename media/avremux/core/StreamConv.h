#pragma once

#include <string_view>

#include "media/avpack/core/Frame.h"
#include "media/avremux/core/Payload.h"
#include "media/avremux/include/avremux.h"

namespace Norvale::Avremux {

using Avpack::SGFrameInfo;

using pExceptionCallback = void (*)(int error, void* user);

// When a frame is to be shown or heard, in 90 kHz ticks; pictures always have one (FrameTime).
using Time = std::optional<int64_t>;

// One target of a conversion: takes the frames one by one and hands its bytes to its output. Of
// pictures, only key pictures tell their size and rate.
class IStreamConv {
  public:
    virtual ~IStreamConv() = default;

    // A picture is shown `delay` later than its time. False when the frame is refused; nothing of
    // it was written then.
    virtual bool StreamConv(const SGFrameInfo& frame, Time time, int64_t delay) = 0;
    // A frame of the platform's own container, as it stands there: encrypted, and nothing but the
    // frame tells how. False when the target can't hold that.
    virtual bool PassThrough(std::span<const uint8_t>) { return false; }
    // Writes what belongs behind the last frame. No frames come after it.
    virtual void EndInput() {}
    // The index as it stands, to save a file whose writing breaks off; false when there is none. It
    // is good until the next call.
    virtual bool GetBackup(Avpack::SGOutputData&) { return false; }

    // What follows only single targets have; the others take it without effect. Results are SCERR_
    // codes.
    virtual void SetConvertMode(int64_t) {}
    virtual void SetExceptionCallBack(pExceptionCallback, void*) {}
    virtual int GetFileCount() const { return 0; }
    virtual int GetParam(std::string_view, int64_t&) const { return SCERR_NoError; }
    virtual int SetParam(std::string_view, int64_t) { return SCERR_NoError; }
    virtual int GetExtInfo(std::string_view, void*, uint32_t&) const { return SCERR_NoError; }
    virtual int SetExtInfo(std::string_view, const void*, uint32_t) { return SCERR_NoError; }
};

inline bool isSound(const SGFrameInfo& frame) {
    return frame.frame_type == Avpack::SG_FRAME_TYPE_AUDIO;
}

// Layer II or III, which targets hold alike.
inline bool isMpegAudio(const SGFrameInfo& frame) {
    return frame.frame_encode == Avpack::SG_ENCODE_AUDIO_MP2 ||
           frame.frame_encode == Avpack::SG_ENCODE_AUDIO_MP3;
}

// Most targets have no place for B pictures. Those that others refer to must stay all the same.
inline bool isLeftOut(const SGFrameInfo& frame) {
    return !isSound(frame) && frame.frame_sub_type == Avpack::SG_FRAME_SUB_TYPE_B &&
           !isReference(Avpack::bytesOf(frame), frame.frame_encode);
}

// Whether sound was heard before the pictures begin. It is left out like sound that comes before
// them, but for what sources let begin a moment early.
inline bool isEarly(Time sound, Time firstPicture) {
    return sound && firstPicture && *sound + Media::SoundClock::kMostJitter < *firstPicture;
}

// The frame with other bytes.
inline SGFrameInfo withBytes(SGFrameInfo frame, std::span<const uint8_t> bytes) {
    frame.frame_pointer = const_cast<uint8_t*>(bytes.data());
    frame.frame_size = static_cast<uint32_t>(bytes.size());
    return frame;
}

}  // namespace Norvale::Avremux
