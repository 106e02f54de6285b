#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "media/avremux/include/avremux.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

// Streams as a recorder sends them, in the platform's frame container.
inline std::string navOf(const std::vector<const SourceStream*>& streams) {
    return Packager(Norvale::Avpack::SG_STREAM_TYPE_NAV).write(interleave(streams));
}

inline void collect(unsigned char* data, int length, void* user) {
    static_cast<std::string*>(user)->append(reinterpret_cast<char*>(data),
                                            static_cast<size_t>(length));
}

// Feeds all of a stream in blocks; returns the last block's result.
inline int feed(SCHANDLE handle, const std::string& stream, size_t block = 10000) {
    int result = 0;
    for (size_t at = 0; at < stream.size(); at += block) {
        std::string piece = stream.substr(at, block);
        result = SC_InputData(handle, reinterpret_cast<unsigned char*>(piece.data()),
                              static_cast<int>(piece.size()));
    }
    return result;
}

inline std::string convertStream(SC_TYPE target, const std::string& source, size_t block = 10000) {
    std::string output;
    SCHANDLE handle = nullptr;
    EXPECT_EQ(SC_Open(target, collect, &output, &handle), 0);
    EXPECT_EQ(feed(handle, source, block), 0);
    EXPECT_EQ(SC_EndInput(handle), 0);
    EXPECT_EQ(SC_Close(handle), 0);
    return output;
}

inline void convertToFile(SC_TYPE target, const std::string& source, const std::string& path) {
    SCHANDLE handle = nullptr;
    ASSERT_EQ(SC_OpenFile(target, path.c_str(), static_cast<int>(path.size()), &handle), 0);
    EXPECT_EQ(feed(handle, source), 0);
    EXPECT_EQ(SC_EndInput(handle), 0);
    EXPECT_EQ(SC_Close(handle), 0);
}
