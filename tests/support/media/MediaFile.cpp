#include "tests/support/media/MediaFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <sstream>

#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/SourceStream.h"

namespace {

// Many formats name no speakers; that is no fault to complain about.
const std::string kAnySpeakers = " -guess_layout_max 0 ";

std::vector<std::string> linesOf(const std::string& text) {
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        if (!line.empty()) lines.push_back(line);
    return lines;
}

// The rows of one stream.
std::vector<ProbeRow> packetsOf(const std::vector<ProbeRow>& rows, size_t stream) {
    std::vector<ProbeRow> packets;
    for (const ProbeRow& row : rows)
        if (row.section == "packet" && row["stream_index"] == std::to_string(stream))
            packets.push_back(row);
    return packets;
}

double timeOf(const ProbeRow& packet) {
    std::string time = packet["dts_time"];
    if (time.empty() || time == "N/A") time = packet["pts_time"];
    return std::strtod(time.c_str(), nullptr);
}

void expectPackets(const std::vector<ProbeRow>& packets, const SourceStream& source,
                   double tolerance) {
    ASSERT_EQ(packets.size(), source.frames.size());
    for (size_t i = 0; i < packets.size(); ++i) {
        EXPECT_EQ(packets[i]["flags"].substr(0, 1) == "K", source.isKey(i)) << "packet " << i;
        EXPECT_NEAR(timeOf(packets[i]) - timeOf(packets[0]), double(i) * source.frameSeconds,
                    tolerance)
            << "packet " << i;
    }
}

struct Decoded {
    std::vector<std::string> pictures;
    std::string sound;
};

// In one run: most of the time goes into the start of ffmpeg.
Decoded decode(const std::string& path, const std::string& inputOptions, bool hasVideo,
               bool hasSound) {
    TempFolder folder;
    std::string command = inputOptions + kAnySpeakers + "-i " + quoted(path);
    if (hasVideo)
        command += " -map 0:v:0 -fps_mode passthrough -f framemd5 " + folder.path("pictures");
    if (hasSound) command += " -map 0:a:0 -c:a pcm_s16le -f md5 " + folder.path("sound");
    ffmpeg(command);
    Decoded decoded;
    if (hasSound) decoded.sound = folder.read("sound");
    if (hasVideo)
        for (const std::string& line : linesOf(folder.read("pictures")))
            if (line[0] != '#') decoded.pictures.push_back(line.substr(line.rfind(' ') + 1));
    return decoded;
}

void expectFormat(const ProbeRow& stream, const SourceStream& source) {
    EXPECT_EQ(stream["codec_name"], source.codec);
    if (source.isVideo()) {
        EXPECT_EQ(stream["width"], std::to_string(source.frames[0].width));
        EXPECT_EQ(stream["height"], std::to_string(source.frames[0].heigth));
    } else {
        EXPECT_EQ(stream["sample_rate"], std::to_string(source.frames[0].sample_rate));
        EXPECT_EQ(stream["channels"], std::to_string(source.frames[0].channels));
    }
}

}  // namespace

std::string ProbeRow::operator[](const std::string& key) const {
    auto found = entries.find(key);
    return found == entries.end() ? "" : found->second;
}

std::vector<ProbeRow> probe(const std::string& path, const std::string& entries,
                            const std::string& inputOptions) {
    TempFolder folder;
    std::string complaints =
        runTool("ffprobe", inputOptions + " -show_entries " + entries + " -of compact -o " +
                               folder.path("out") + " " + quoted(path));
    if (!complaints.empty()) throw std::runtime_error("ffprobe " + path + "\n" + complaints);
    std::vector<ProbeRow> rows;
    for (const std::string& line : linesOf(folder.read("out"))) {
        std::istringstream fields(line);
        ProbeRow& row = rows.emplace_back();
        std::getline(fields, row.section, '|');
        for (std::string field; std::getline(fields, field, '|');) {
            size_t equals = field.find('=');
            if (equals != std::string::npos)
                row.entries[field.substr(0, equals)] = field.substr(equals + 1);
        }
    }
    return rows;
}

std::vector<std::string> decodedPictures(const std::string& path, const std::string& inputOptions) {
    return decode(path, inputOptions, true, false).pictures;
}

std::string decodedSound(const std::string& path, const std::string& inputOptions) {
    return decode(path, inputOptions, false, true).sound;
}

void expectHolds(const std::string& path, const std::vector<const SourceStream*>& streams,
                 double tolerance, bool hasDuration) {
    const std::vector<ProbeRow> rows =
        probe(path,
              "stream=index,codec_name,width,height,sample_rate,channels:format=duration:"
              "packet=stream_index,dts_time,pts_time,flags");
    std::map<std::string, ProbeRow> found;  // by index: a stream is told again for its program
    for (const ProbeRow& row : rows)
        if (!row["codec_name"].empty()) found[row["index"]] = row;
    ASSERT_EQ(found.size(), streams.size());

    auto isVideo = [](const SourceStream* stream) { return stream->isVideo(); };
    const bool hasVideo = std::ranges::any_of(streams, isVideo);
    const Decoded decoded = decode(path, "", hasVideo, !std::ranges::all_of(streams, isVideo));
    double longest = 0;
    for (size_t i = 0; i < streams.size(); ++i) {
        const SourceStream& source = *streams[i];
        SCOPED_TRACE("stream " + std::to_string(i) + ", " + source.codec);
        expectFormat(found[std::to_string(i)], source);
        expectPackets(packetsOf(rows, i), source, tolerance);
        if (source.isVideo())
            EXPECT_EQ(decoded.pictures, source.decoded);
        else
            EXPECT_EQ(decoded.sound, source.decoded.at(0));
        longest = std::max(longest, double(source.frames.size()) * source.frameSeconds);
    }
    if (!hasDuration) return;
    EXPECT_NEAR(std::strtod(rows.back()["duration"].c_str(), nullptr), longest,
                streams[0]->frameSeconds + tolerance);
}
