#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "media/nalkit/Nalkit.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"

// 14 frames of a moving pattern.
inline std::string encode(const TempFolder& folder, const std::string& name,
                          const std::string& source, const std::string& options,
                          const std::string& parameters) {
    const std::string format = options.find("-pix_fmt") == options.npos ? "-pix_fmt yuv420p " : "";
    ffmpeg("-f lavfi -i testsrc2=" + source +
           " -frames:v 14 -c:v libx264 -threads 1 -g 6 -preset faster " + format + options +
           " -x264-params " + parameters + " " + folder.path(name));
    return folder.read(name);
}

// A handle of the library, fed with bytes in an allocation of exactly their size, so that the
// address sanitizer sees any read beyond them.
class Helper {
  public:
    Helper() : m_handle(H264_Parser_Open()) {}
    ~Helper() { H264_Parser_Close(m_handle); }
    Helper(const Helper&) = delete;
    Helper& operator=(const Helper&) = delete;

    int parse(std::string_view stream) {
        auto exact = std::make_unique<uint8_t[]>(stream.size());
        std::copy(stream.begin(), stream.end(), exact.get());
        NVSP_INPUT_PARAM input = {exact.get(), static_cast<int32_t>(stream.size()), 0};
        return H264_Parser_Start(m_handle, &input, &frame);
    }

    // -1 where the stream doesn't tell.
    int64_t displayPlace() const {
        int64_t place = -1;
        H264_Parser_Display_Place(m_handle, &place);
        return place;
    }

    // A sequence parameter set for another rate; empty on failure.
    std::string retimed(int rate) {
        std::vector<uint8_t> out(64000);
        NVSP_INPUT_PARAM param = {out.data(), 0, rate};
        return text(out, H264_Enc_Iframe(m_handle, &param));
    }

    // A unit that repeats the latest picture; empty on failure.
    std::string repeated() {
        std::vector<uint8_t> out(static_cast<size_t>(4 * frame.width * frame.height + 5));
        return text(out, H264_Enc_Double_Frame(m_handle, out.data()));
    }

    NVSP_FRAME_INFO frame{};

  private:
    static std::string text(const std::vector<uint8_t>& bytes, int length) {
        return length < 0 ? std::string() : std::string(bytes.begin(), bytes.begin() + length);
    }

    void* const m_handle;
};
