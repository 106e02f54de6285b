#pragma once

#include <stdio.h>

#include <stdexcept>
#include <string>

#include "tests/support/Shell.h"

// Runs a command line of ffmpeg or ffprobe, which make and describe test material, and returns
// its output. Failure or a warning of the program ends the test.
inline std::string runTool(const std::string& program, const std::string& arguments) {
    // On one thread: starting eight for a small picture takes longer than decoding it.
    std::string command = program + " -v warning -threads 1 " + arguments + " 2>&1 </dev/null";
    FILE* pipe = popen(command.c_str(), "r");
    if (!pipe) throw std::runtime_error("cannot run " + program);
    std::string output;
    char block[4096];
    while (size_t count = fread(block, 1, sizeof block, pipe)) output.append(block, count);
    if (pclose(pipe) != 0) throw std::runtime_error(command + "\n" + output);
    return output;
}

inline void ffmpeg(const std::string& arguments) {
    std::string output = runTool("ffmpeg", "-y -filter_threads 1 " + arguments);
    if (!output.empty()) throw std::runtime_error("ffmpeg " + arguments + "\n" + output);
}

// The chosen entries as lines of values with commas between them.
inline std::string ffprobe(const std::string& entries, const std::string& path) {
    return runTool("ffprobe", "-show_entries " + entries + " -of csv=p=0 " + quoted(path));
}
