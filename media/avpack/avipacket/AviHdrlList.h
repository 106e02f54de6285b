#pragma once

#include <array>
#include <optional>

#include "media/avpack/avipacket/PictureGrid.h"
#include "media/avpack/core/Package.h"
#include "media/common/AviFormat.h"

namespace Norvale::Avpack {

enum AviStream { kAviVideo, kAviAudio };
inline constexpr uint32_t kAviChunkIds[] = {Media::riffCode("00dc"), Media::riffCode("01wb")};

// What the headers below are made of.
#pragma pack(push, 1)
// In a file of one RIFF it is filler.
struct CAviIndxObject {
    uint32_t id = Media::riffCode("JUNK");
    uint32_t size = 1024;
    Media::Avi_IndexHead head{.wLongsPerEntry = 4};
    Media::superindex_entry entries[62]{};
    uint8_t rest[8]{};
};
template <class Format>
struct StreamList {
    Media::Avi_List list{Media::riffCode("LIST"), sizeof(StreamList) - 8, Media::riffCode("strl")};
    Media::Avi_Record<Media::Avi_StreamHeader> header{Media::riffCode("strh")};
    Media::Avi_Record<Format> format{Media::riffCode("strf")};
    CAviIndxObject index;
};
struct Avi_OdmlList {
    Media::Avi_List list{Media::riffCode("LIST"), sizeof(Avi_OdmlList) - 8,
                         Media::riffCode("odml")};
    Media::Avi_Chunk dmlh{Media::riffCode("dmlh"), 248};
    uint32_t dwTotalFrames = 0;
    uint8_t rest[244]{};
};
#pragma pack(pop)
using Avi_VideoStreamHeader = StreamList<Media::Avi_BitmapInfo>;
using Avi_AudioStreamHeader = StreamList<Media::Avi_WaveFormat>;
static_assert(sizeof(Avi_VideoStreamHeader) == 1156 && sizeof(Avi_AudioStreamHeader) == 1134);
static_assert(sizeof(Avi_OdmlList) == 268);

// The headers of an AVI file ("hdrl"): what it says of itself and of each stream, with the stream's
// super index. They always take the same room, so that they can be written before the frames and
// once more behind them.
class CAviHdrlList {
  public:
    static constexpr size_t kSize = 4104;

    // Whether the frame belongs to a stream, or could begin one: the first key picture begins the
    // video, sound behind it the audio. Sound of another format belongs to none.
    bool hasStream(const SGFrameInfo& frame) const;
    bool canBegin(const SGFrameInfo& frame) const;

    // How long nothing came before a frame of that time, and how long the frame lasts, in ticks; 0
    // where that isn't known.
    int64_t gapBefore(const SGFrameInfo& frame, std::optional<int64_t> time) const;
    int64_t duration(const SGFrameInfo& frame) const;

    // Where a source that tells times has gaps: how many chunks without a picture belong before the
    // next one, and how many bytes of silence() before sound.
    uint32_t missingPictures(int64_t time);
    uint64_t missingSound(int64_t time) const;
    uint8_t silence() const;

    // Counts a frame, beginning its stream when there is none.
    void InputFrame(const SGFrameInfo& frame, std::optional<int64_t> sourceTime = {});

    // Names one more standard index. The super indexes hold 62; frames of later ones count only.
    void InputEntry(AviStream stream, const Media::superindex_entry& entry);

    // With the streams, but no lengths: players then look for the end themselves.
    CAviHdrlList unfinished() const;

    std::array<uint8_t, kSize> Write() const;

  private:
    int64_t soundGap(int64_t time) const;
    void setRate(Media::PictureRate rate);
    void beginSoundAt(int64_t time);
    void InitVideoStreamList(const SGFrameInfo& frame);
    void InitAudioStreamList(const SGFrameInfo& frame);

    Media::Avi_MainHeader m_MainHeader{.dwFlags = 0x810};  // has an index, which tells key frames
    std::optional<Avi_VideoStreamHeader> m_VideoStream;
    std::optional<Avi_AudioStreamHeader> m_AudioStream;
    std::optional<Avi_OdmlList> m_OdmlList;
    uint64_t m_nVideoBytes = 0;
    uint64_t m_nAudioBytes = 0;
    PictureGrid m_pictures;    // of a source that tells times
    int64_t m_soundBegin = 0;  // in ticks from the first picture on
};

}  // namespace Norvale::Avpack
