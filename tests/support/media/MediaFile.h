#pragma once

#include <map>
#include <string>
#include <vector>

// What ffprobe and ffmpeg say about a media file. Both functions throw on any complaint.

// One line of ffprobe: "stream", "format", "packet" or "frame", and its entries.
struct ProbeRow {
    std::string section;
    std::map<std::string, std::string> entries;
    std::string operator[](const std::string& key) const;  // empty when it is missing
};
std::vector<ProbeRow> probe(const std::string& path, const std::string& entries,
                            const std::string& inputOptions = "");

// The hash of each decoded picture of the first video stream, in the order of display.
std::vector<std::string> decodedPictures(const std::string& path,
                                         const std::string& inputOptions = "");
// The hash of all decoded samples of the first audio stream.
std::string decodedSound(const std::string& path, const std::string& inputOptions = "");

struct SourceStream;

// Expects a file to hold exactly these streams, in this order: the encodings, sizes and sound
// formats, as many packets, the same key frames, evenly spaced time stamps, the duration, and, once
// decoded, the same pictures and sound; and expects ffmpeg to find nothing to complain about.
// The tolerance is for time stamps, in seconds: most containers count milliseconds. Some files
// don't say how long they last.
void expectHolds(const std::string& path, const std::vector<const SourceStream*>& streams,
                 double tolerance = 0.002, bool hasDuration = true);
