#pragma once

#include <string>

#include "tests/media/avsplit/Bits.h"
#include "tests/support/Bytes.h"

// Pictures of interlaced H.264: T and B are fields, F is a frame, I a key frame, a digit is the
// number of the next frames, and D a delimiter.
inline std::string h264Pictures(const std::string& kinds) {
    std::string stream = bytes("00000001 67 4D 00 1E") +
                         bits({ue(0),
                               ue(0),
                               ue(2),
                               ue(1),
                               {0, 1},
                               ue(10),
                               ue(8),
                               {0, 1},
                               {0, 1},
                               {1, 1},
                               {0, 1},
                               {0, 1},
                               {1, 1}}) +
                         bytes("00000001 68 CE 3C 80");
    unsigned number = 0;
    for (char kind : kinds) {
        if (kind == 'D') stream += bytes("00000001 09 F0");
        if (kind >= '0' && kind <= '9') number = static_cast<unsigned>(kind - '0');
        if (kind < 'A' || kind == 'D') continue;
        bool isField = kind == 'T' || kind == 'B';
        for (unsigned firstBlock : {0, 11})  // two slices
            stream += bytes("000001 41") + bits({ue(firstBlock),
                                                 ue(kind == 'I' ? 7 : 5),
                                                 ue(0),
                                                 {number, 4},
                                                 {isField, 1},
                                                 {kind == 'B', isField ? 1 : 0},
                                                 {0xFFFF, 16}});
    }
    return stream;
}
