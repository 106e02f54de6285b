#pragma once

#include <optional>
#include <vector>

#include "media/avsplit/files/Ebml.h"
#include "media/avsplit/include/avsplit.h"
#include "media/common/Adts.h"

// What an element of a Matroska file says, once it is in memory.
namespace Norvale::Avsplit::Mkv {

enum Id : uint32_t {
    kEbml = 0x1A45DFA3,
    kSegment = 0x18538067,
    kSeekHead = 0x114D9B74,
    kTracks = 0x1654AE6B,
    kCluster = 0x1F43B675,
    kSimpleBlock = 0xA3,
    kBlockGroup = 0xA0,
    kBlock = 0xA1,
};

struct Track {
    uint64_t number = 0;
    SP_FRAME_INFO frame{};             // what all its frames have in common
    std::vector<uint8_t> codecHeader;  // what a decoder needs in front of key frames
    std::optional<Media::AacConfig> aac;
};
std::vector<Track> readTracks(Ebml::Bytes tracks);

// Where an element with this id begins, counted from the segment's content; 0 when it isn't told.
uint64_t findSeekPosition(Ebml::Bytes seekHead, uint32_t id);

// The frames of a block. They follow one another and end where the block does.
struct Block {
    uint64_t track = 0;
    bool isMarkedKey = false;
    size_t headSize = 0;  // what stands in front of the frames
    std::vector<uint64_t> sizes;
};
// `front` holds the first bytes of a block of `size` bytes. False when the frames don't fit in.
bool readBlock(Ebml::Bytes front, uint64_t size, Block& block);

}  // namespace Norvale::Avsplit::Mkv
