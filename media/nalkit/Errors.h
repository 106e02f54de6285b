#pragma once

#include <cstdio>
#include <source_location>

// What the library's calls answer when they fail, and how they say so.
namespace Norvale::Nalkit {

enum Error {
    kDeblockingOffset = -1,
    kSliceQp = -2,
    kUnknownPictureSet = -3,
    kSliceNotSupported = -4,
    kIdrNotIntra = -5,
    kSliceType = -6,
    kNothingToRead = -7,  // a null pointer, or a slice before any sequence parameter set
    kUnknownSequenceSet = -8,
    kPictureSetId = -9,
    kCopyFailed = -10,
    kTiming = -11,
    kSequenceSetId = -12,
    kMixedPicture = -13,  // IDR and other slices in one
    kBadUnit = -14,
    kFrameNumber = -16,
};

// A readable parameter set that this library does not support. No failure of the call.
constexpr int kSetRefused = 1;

inline void reportNullPointer(std::source_location at = std::source_location::current()) {
    std::printf("%s:%u: Error: NULL Pointer\n", at.file_name(), at.line());
}

}  // namespace Norvale::Nalkit
