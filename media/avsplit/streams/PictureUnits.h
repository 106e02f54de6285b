#pragma once

#include <cstddef>
#include <span>

namespace Norvale::Avsplit {

// Where pictures begin in the bytes of a video stream, by its units behind start codes: H.264,
// H.265, SVAC, and MPEG-4 for all others. The codec is an SP_ENCODE_VIDEO_TYPE.
struct PictureUnit {
    bool isPicture;      // or a part of one
    bool beginsPicture;  // also as a header in front of one
};

// With its start code, so much of a unit is needed to know it.
size_t unitNeeded(int codec);
// `startCode` has that many bytes.
PictureUnit readUnit(int codec, const unsigned char* startCode);

// The start code at which the first picture begins; the size when none does.
size_t findPicture(int codec, std::span<const unsigned char> bytes);
// How many pictures or fields begin.
int countPictures(int codec, std::span<const unsigned char> bytes);
// Whether the bytes begin within a picture or a unit, as far as these few tell.
bool beginWithinPicture(int codec, std::span<const unsigned char> bytes);

}  // namespace Norvale::Avsplit
