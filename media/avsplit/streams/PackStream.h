#pragma once

#include <algorithm>
#include <span>

#include "media/avsplit/framework/StreamParseBase.h"
#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

// Whether a pack is one of MPEG-1.
inline bool isMpeg1Pack(std::span<const unsigned char> pack) {
    return pack.size() > 4 && pack[4] >> 4 == 2;
}

// Base of the analyzers of program streams: its frames are packs, each from its header to
// the next one.
class CPackStream : public CStreamParseBase {
  public:
    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override { return CheckFrameID(id); }
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData*, int, SP_FRAME_INFO&) override {}
};

// The last byte of the start codes.
enum PackId : uint8_t {
    kPackHeader = 0xBA,
    kSystemHeader = 0xBB,
    kProgramMap = 0xBC,
    kPadding = 0xBE,
    kFirstAudio = 0xC0,
    kFirstVideo = 0xE0,
};

// Calls onPacket(id, packet) for each packet of a pack until it returns false. The bytes begin with
// the packet's start code and reach to the pack's end.
template <class OnPacket>
void forEachPacket(std::span<unsigned char> pack, OnPacket onPacket) {
    constexpr size_t kHead = 6;
    size_t at = Media::findStartCode(pack, 4);
    while (at + kHead <= pack.size()) {
        size_t next = at + 4;
        if (const uint8_t id = pack[at + 3]; id >= kSystemHeader) {
            if (!onPacket(id, pack.subspan(at))) return;
            next = at + kHead + Media::readBe16(&pack[at + 4]);
        }
        if (next >= pack.size()) return;
        at = Media::findStartCode(pack, next);
    }
}

// Calls onEntry(id, streamType, descriptors) for each stream that a program map names.
template <class OnEntry>
void forEachMapEntry(std::span<const unsigned char> map, OnEntry onEntry) {
    constexpr size_t kHead = 10, kEntry = 4;
    if (map.size() < kHead) return;
    const size_t streams =
        kHead + Media::readBe16(&map[8]) + 2;  // behind the program's descriptors
    if (streams > map.size()) return;
    const size_t end = std::min(map.size(), streams + Media::readBe16(&map[streams - 2]));
    for (size_t at = streams; at + kEntry <= end;) {
        const std::span<const unsigned char> behind = map.subspan(at + kEntry, end - at - kEntry);
        const size_t length = Media::readBe16(&map[at + 2]);
        onEntry(map[at + 1], map[at], behind.first(std::min(length, behind.size())));
        at += kEntry + length;
    }
}

}  // namespace Norvale::Avsplit
