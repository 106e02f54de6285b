#pragma once

#include <cstdint>

// The records of AVI files as they stand there: little-endian, without gaps.
//
// A file is a RIFF list of lists and chunks. The size of a chunk counts its data; that of a list
// its type and all inside; neither counts the byte that fills up a chunk of odd size. Files above
// 1 GiB go on in further RIFFs ("OpenDML"), and have two levels of indexes for that.
namespace Norvale::Media {

constexpr uint32_t riffCode(const char (&text)[5]) {
    uint32_t code = 0;
    for (int i = 3; i >= 0; --i) code = code << 8 | static_cast<uint8_t>(text[i]);
    return code;
}

#pragma pack(push, 1)

struct Avi_Chunk {
    uint32_t id;
    uint32_t size;
};

struct Avi_List {
    uint32_t id;  // "LIST" or "RIFF"
    uint32_t size;
    uint32_t type;
};

// A chunk with a record of its own.
template <class Record>
struct Avi_Record {
    uint32_t id;
    uint32_t size = sizeof(Record);
    Record data{};
};

struct Avi_MainHeader {  // "avih"
    uint32_t dwMicroSecPerFrame = 0;
    uint32_t dwMaxBytesPerSec = 0;
    uint32_t dwPaddingGranularity = 0;
    uint32_t dwFlags = 0;
    uint32_t dwTotalFrames = 0;
    uint32_t dwInitialFrames = 0;
    uint32_t dwStreams = 0;
    uint32_t dwSuggestedBufferSize = 0;
    uint32_t dwWidth = 0;
    uint32_t dwHeight = 0;
    uint32_t dwReserved[4]{};
};

struct Avi_StreamHeader {  // "strh"
    uint32_t fccType = 0;
    uint32_t fccHandler = 0;
    uint32_t dwFlags = 0;
    uint16_t wPriority = 0;
    uint16_t wLanguage = 0;
    uint32_t dwInitialFrames = 0;
    uint32_t dwScale = 0;  // dwRate / dwScale: samples a second
    uint32_t dwRate = 0;
    uint32_t dwStart = 0;
    uint32_t dwLength = 0;
    uint32_t dwSuggestedBufferSize = 0;
    uint32_t dwQuality = 0;
    uint32_t dwSampleSize = 0;
    uint16_t rcFrame[4]{};  // left, top, right, bottom
};

struct Avi_BitmapInfo {  // "strf" of a video stream
    uint32_t biSize = 0;
    uint32_t biWidth = 0;
    uint32_t biHeight = 0;
    uint16_t biPlanes = 0;
    uint16_t biBitCount = 0;
    uint32_t biCompression = 0;
    uint32_t biSizeImage = 0;
    uint32_t biXPelsPerMeter = 0;
    uint32_t biYPelsPerMeter = 0;
    uint32_t biClrUsed = 0;
    uint32_t biClrImportant = 0;
};

struct Avi_WaveFormat {  // "strf" of an audio stream
    uint16_t wFormatTag = 0;
    uint16_t nChannels = 0;
    uint32_t nSamplesPerSec = 0;
    uint32_t nAvgBytesPerSec = 0;
    uint16_t nBlockAlign = 0;
    uint16_t wBitsPerSample = 0;
    uint16_t cbSize = 0;  // bytes behind this record
    bool operator==(const Avi_WaveFormat&) const = default;
};

struct Avi_Idx1Entry {  // of "idx1", which lists the chunks of the first RIFF
    uint32_t id;
    uint32_t flags;
    uint32_t offset;  // of the chunk, from the type of the movi list
    uint32_t size;
};

// The head of an "indx" chunk, whose entries name standard indexes, and of a standard index, "ix00"
// or "ix01", whose entries name chunks.
struct Avi_IndexHead {
    uint16_t wLongsPerEntry = 0;
    uint8_t bIndexSubType = 0;
    uint8_t bIndexType = 0;  // 0: of indexes, 1: of chunks
    uint32_t nEntriesInUse = 0;
    uint32_t dwChunkId = 0;
    uint64_t qwBaseOffset = 0;  // from where the entries of a standard index count
    uint32_t dwReserved = 0;
};

struct superindex_entry {
    uint64_t qwOffset;
    uint32_t dwSize;
    uint32_t dwDuration;  // entries of that index
};

struct stdindex_entry {
    uint32_t dwOffset;  // of the data
    uint32_t dwSize;    // bit 31: no key frame
};

#pragma pack(pop)

static_assert(sizeof(Avi_MainHeader) == 56 && sizeof(Avi_StreamHeader) == 56);
static_assert(sizeof(Avi_BitmapInfo) == 40 && sizeof(Avi_WaveFormat) == 18);
static_assert(sizeof(Avi_IndexHead) == 24);

}  // namespace Norvale::Media
