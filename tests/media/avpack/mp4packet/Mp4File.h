#pragma once

#include "media/common/Bytes.h"
#include "tests/support/media/HandmadeFrame.h"

// A look into the files that come of handmade frames.
namespace Norvale::Avpack {

inline uint32_t fieldAt(const std::string& file, size_t offset) {
    return Media::readBe32(reinterpret_cast<const uint8_t*>(&file.at(offset)));
}

// The box of a code, its head included: the first one, or the nth.
inline std::string boxOf(const std::string& file, const char* code, int nth = 0) {
    size_t at = file.find(code);
    while (nth-- > 0) at = file.find(code, at + 4);
    return at == std::string::npos ? "" : file.substr(at - 4, fieldAt(file, at - 4));
}

// The file with the times of its making taken out.
inline std::string withoutTimes(std::string file) {
    for (const char* code : {"mvhd", "tkhd", "mdhd"})
        for (size_t at = 0; (at = file.find(code, at)) != std::string::npos; at += 4)
            file.replace(at + 8, 8, 8, '-');
    return file;
}

}  // namespace Norvale::Avpack
