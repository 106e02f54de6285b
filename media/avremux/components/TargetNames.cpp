#include "media/avremux/components/TargetNames.h"

#include <algorithm>

namespace Norvale::Avremux {
namespace {

struct TargetName {
    std::string_view capitals;
    SC_TYPE file, stream;
};
constexpr TargetName kNames[] = {
    {"ASF", SC_ASF_FILE, SC_ASF_STREAM},
    {"FLV", SC_FLV, SC_FLV_STREAM},
    {"MP4", SC_MP4, SC_NONE},
    {"MP4NOSEEK", SC_MP4_NOSEEK, SC_NONE},
    {"MOV", SC_MOV, SC_NONE},
    {"MP464", SC_MP464, SC_NONE},
    {"MOV64", SC_MOV64, SC_NONE},
    {"AVI", SC_AVI_FILE, SC_AVI_STREAM},
    {"NAV", SC_NAV_FILE, SC_NAV_STREAM},
    {"WAV", SC_WAV_FILE, SC_NONE},
    {"PS", SC_NONE, SC_PS},
    {"GDPS", SC_NONE, SC_GDPS},
    {"GAYSPS", SC_NONE, SC_GAYSPS},
    {"TS", SC_NONE, SC_TS},
    {"RTP", SC_NONE, SC_RTP},
    {"TS_NEW", SC_NONE, SC_TS_NEW},
    {"PS_NEW", SC_NONE, SC_PS_NEW},
};

const TargetName* find(std::string_view name) {
    auto small = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    for (const TargetName& known : kNames)
        if (name == known.capitals || std::ranges::equal(name, known.capitals, {}, {}, small))
            return &known;
    return nullptr;
}

}  // namespace

SC_TYPE fileTarget(std::string_view name) {
    const TargetName* known = find(name);
    return known ? known->file : SC_NONE;
}

SC_TYPE streamTarget(std::string_view name) {
    const TargetName* known = find(name);
    return known ? known->stream : SC_NONE;
}

}  // namespace Norvale::Avremux
