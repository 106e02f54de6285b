#pragma once

#include <cstdint>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

// The path of a file that tests/support/media/CMakeLists.txt has made.
inline std::string samplePath(const std::string& name) {
    return MEDIA_SAMPLES "/" + name;
}

inline std::vector<uint8_t> sample(const std::string& name) {
    std::ifstream file(samplePath(name), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
