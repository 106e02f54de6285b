#pragma once

#include <vector>

#include "media/avpack/core/Package.h"

// What stands in a Matroska file. Its front has a fixed length, so that it can be written before
// the pictures and again when more is known:
//
//       0  EBML header
//      47  Segment, whose content begins at 59; positions in the file count from there
//      59  SeekHead, with the places of Info, Tracks and Cues
//     559  Info
//     621  Tracks, with the one track
//    1059  Clusters, each with the pictures of a second
//          Cues, with the place of each key frame
namespace Norvale::Avpack::Mkv {

inline constexpr uint64_t kSegmentData = 59;
inline constexpr uint64_t kFrontSize = 1059;
inline constexpr size_t kMaxTrackEntry = 417;
inline constexpr size_t kWithoutConfig = 80;  // at most, of a track entry
inline constexpr size_t kMaxConfig = kMaxTrackEntry - kWithoutConfig;

struct Front {
    uint64_t created = 0;             // ns since 2001
    std::vector<uint8_t> trackEntry;  // empty until there is a track
    uint64_t m_nCueIDPos = 0;         // in the file; 0 until the file is complete, as its end is
    uint64_t end = 0;
};
void writeFront(std::span<uint8_t, kFrontSize> to, const Front& front);

// Describes the video. `config` is what its decoder must know before the first picture.
std::vector<uint8_t> makeTrackEntry(const SGFrameInfo& frame, Media::PictureRate frameRate,
                                    std::span<const uint8_t> config);

// A cluster's beginning, with its time in ms. The size, which stands at kClusterSize and counts
// from kClusterData, is left to the caller.
inline constexpr size_t kClusterSize = 4;
inline constexpr size_t kClusterData = 12;
inline constexpr size_t kMaxClusterHead = 22;
uint8_t* writeClusterHead(uint8_t* to, uint64_t time);

// What stands in front of a picture. Its time counts from the cluster's.
inline constexpr size_t kMaxBlockHead = 9;
inline constexpr uint64_t kMaxPicture = (1 << 28) - 6;
uint8_t* writeBlockHead(uint8_t* to, uint64_t pictureSize, uint16_t time, bool isKey);

// The index. `block` is the place of a key frame's block, counted from the content of its cluster.
std::vector<uint8_t> beginCues();
void makeRoomForCuePoint(std::vector<uint8_t>& cues);  // so that adding it can't fail
void addCuePoint(std::vector<uint8_t>& cues, uint64_t time, uint64_t clusterPosition,
                 uint64_t block);
void endCues(std::vector<uint8_t>& cues);

}  // namespace Norvale::Avpack::Mkv
