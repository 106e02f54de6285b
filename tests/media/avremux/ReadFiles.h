#pragma once

#include <string>
#include <vector>

// What ffmpeg finds in a media file. Any complaint of it throws.
struct StreamFound {
    std::string codec;
    int sampleRate = 0;
    int packets = 0;
    double seconds = 0;  // from the first packet's time to behind the last one's
};
struct FileFound {
    std::vector<StreamFound> streams;
    std::vector<std::string> pictures;  // hashes, as decodedPictures gives them
    std::vector<int16_t> sound;         // mono, at kSoundRate

    const StreamFound* find(const std::string& codec) const;  // null: there is none
};
constexpr int kSoundRate = 48000;

struct FileToRead {
    std::string path;
    bool hasPictures = true;
    bool hasSound = true;
    std::string format = {};  // for a file that ffmpeg can't tell from its beginning
};

// All files in one run: most of the time goes into the start of ffmpeg.
std::vector<FileFound> readFiles(const std::vector<FileToRead>& files);
