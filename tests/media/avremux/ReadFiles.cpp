#include "tests/media/avremux/ReadFiles.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <sstream>

#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"

namespace {

// A listing of packets, behind lines such as "#codec_id 0: h264" and "#tb 0: 1/90000".
std::vector<StreamFound> parsePackets(const std::string& listing) {
    std::vector<StreamFound> streams;
    std::vector<double> units, first;
    std::istringstream lines(listing);
    for (std::string line; std::getline(lines, line);) {
        unsigned stream;
        char name[32], value[32];
        if (sscanf(line.c_str(), "#%31s %u: %31s", name, &stream, value) == 3) {
            streams.resize(std::max<size_t>(streams.size(), stream + 1));
            units.resize(streams.size());
            first.resize(streams.size(), -1);
            int over, under;
            if (!strcmp(name, "codec_id")) streams[stream].codec = value;
            if (!strcmp(name, "sample_rate")) streams[stream].sampleRate = std::stoi(value);
            if (!strcmp(name, "tb") && sscanf(value, "%d/%d", &over, &under) == 2)
                units[stream] = double(over) / under;
        }
        double dts, pts, duration;
        if (sscanf(line.c_str(), "%u, %lf, %lf, %lf", &stream, &dts, &pts, &duration) != 4)
            continue;
        StreamFound& found = streams.at(stream);
        if (found.packets++ == 0) first[stream] = dts;
        found.seconds = (dts + duration - first[stream]) * units[stream];
    }
    return streams;
}

std::vector<std::string> parseHashes(const std::string& listing) {
    std::vector<std::string> hashes;
    std::istringstream lines(listing);
    for (std::string line; std::getline(lines, line);)
        if (!line.empty() && line[0] != '#') hashes.push_back(line.substr(line.rfind(' ') + 1));
    return hashes;
}

}  // namespace

const StreamFound* FileFound::find(const std::string& codec) const {
    auto found = std::ranges::find(streams, codec, &StreamFound::codec);
    return found == streams.end() ? nullptr : &*found;
}

std::vector<FileFound> readFiles(const std::vector<FileToRead>& files) {
    TempFolder folder;
    std::string inputs, outputs;
    for (size_t i = 0; i < files.size(); ++i) {
        const std::string number = std::to_string(i);
        // Many formats name no speakers; that is no fault to complain about.
        inputs += " -threads 1 -guess_layout_max 0 -fflags +genpts";
        if (!files[i].format.empty()) inputs += " -f " + files[i].format;
        inputs += " -i " + files[i].path;
        outputs += " -map " + number + " -c copy -f framecrc " + folder.path("packets" + number);
        if (files[i].hasPictures)
            outputs += " -map " + number + ":v:0 -fps_mode passthrough -f framemd5 " +
                       folder.path("pictures" + number);
        if (files[i].hasSound)
            outputs += " -map " + number + ":a:0 -ac 1 -ar " + std::to_string(kSoundRate) +
                       " -f s16le " + folder.path("sound" + number);
    }
    ffmpeg(inputs + outputs);
    std::vector<FileFound> found;
    for (size_t i = 0; i < files.size(); ++i) {
        const std::string number = std::to_string(i), sound = folder.read("sound" + number);
        FileFound& file = found.emplace_back();
        file.streams = parsePackets(folder.read("packets" + number));
        file.pictures = parseHashes(folder.read("pictures" + number));
        file.sound.resize(sound.size() / 2);
        if (!sound.empty()) std::memcpy(file.sound.data(), sound.data(), 2 * file.sound.size());
    }
    return found;
}
